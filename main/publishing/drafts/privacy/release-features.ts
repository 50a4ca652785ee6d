import type { ReleaseFeatures } from '../../../../shared/bridge/areas/release/play-store.ts';
import { publishSourceOf } from '../../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { appFeatures } from './app-features.ts';
import { detectSignIn } from './detect-sign-in.ts';

/** What an app does with its users' data, also one that was brought in and has none of the template's kits. */
export async function releaseFeatures(project: ProjectRecord): Promise<ReleaseFeatures> {
  const source = publishSourceOf(project);
  return {
    ...(await appFeatures(project)),
    loginLikely: await detectSignIn(project.dir, source?.appRoot),
    external: Boolean(source && !source.tova),
  };
}
