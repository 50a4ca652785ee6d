import type { MessageKey, Translate } from '../../../shared/messages/translate.ts';
import { endpointMode } from '../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { webFrameworkLabels } from '../../ui/labels/frameworks.ts';
import { isAppProject } from '../products/endpoint-kind.ts';

type T = Translate<MessageKey<typeof workspaceMessages>>;

/** What an endpoint is, in which languages, and where it comes from. */
export function projectMetaLine(project: ProjectRecord, t: T, allProjects: readonly ProjectRecord[]): string {
  const { languages = [] } = project;
  const spoken = languages.length > 1 && languages.join('/').toUpperCase();
  const parts = isAppProject(project)
    ? [t('project.app'), spoken, appOrigin(project, t)]
    : [
        t(webKindKey(project)),
        spoken,
        externalNote(project, t),
        hasApp(project, allProjects) && t('project.hasApp'),
      ];
  return parts.filter(Boolean).join(' · ');
}

function appOrigin({ source }: ProjectRecord, t: T): string | undefined {
  if (source?.kind === 'web') return t('project.fromWeb', { name: source.projectName });
  if (source?.kind !== 'site') return undefined;
  return t('project.fromSite', { host: URL.parse(source.siteUrl)?.host || source.siteUrl });
}

function webKindKey(project: ProjectRecord) {
  if (endpointMode(project) === 'game') return 'project.game';
  const { targets = ['pc', 'h5'] } = project;
  return targets.length === 2 ? 'project.web' : targets[0] === 'pc' ? 'project.webPc' : 'project.webH5';
}

function externalNote({ template, external }: ProjectRecord, t: T): string | undefined {
  if (template !== 'external') return undefined;
  const framework = external ? (webFrameworkLabels[external.framework] ?? external.framework) : '';
  return t('project.external', { framework }).trim();
}

const hasApp = ({ id }: ProjectRecord, allProjects: readonly ProjectRecord[]) =>
  allProjects.some(
    (other) => isAppProject(other) && other.source?.kind === 'web' && other.source.projectId === id,
  );
