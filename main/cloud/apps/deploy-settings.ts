import type { ProjectRecord } from '../../../shared/records/project.ts';
import { deployFramework } from '../../projects/stack/web-project.ts';

/** How the cloud builds a website, and the folder it lies in; null for the top. */
export interface WebDeployMeta {
  framework: string;
  root_directory: string | null;
}

/** Only for a product that was brought in to be published as a website. */
export function webDeployMeta({ source }: Pick<ProjectRecord, 'source'>): WebDeployMeta | null {
  if (source?.kind !== 'publish' || source.origin === 'url' || !source.targets.includes('web')) return null;
  const root = source.appRoot.replace(/^\.(\/|$)/, '').replace(/\/+$/, '');
  const framework = source.webFramework && deployFramework[source.webFramework];
  return { framework: framework ?? 'static', root_directory: root || null };
}

/** null for our own templates, which the cloud knows. */
export function deploySettingsOf(
  project: Pick<ProjectRecord, 'source' | 'template' | 'external'>,
): WebDeployMeta | null {
  const staged = webDeployMeta(project);
  if (staged || project.template !== 'external') return staged;
  return { framework: project.external?.vercelFramework ?? 'static', root_directory: null };
}
