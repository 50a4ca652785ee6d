import type { ReleaseFeatures } from '../../../../shared/bridge/areas/release/play-store.ts';
import { publishSourceOf } from '../../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { appFeatures } from './app-features.ts';
import { loginHints } from './login-hints.ts';

/** What an app does with its users' data, also one that was brought in and has none of the template's kits. */
export const releaseFeatures = async (project: ProjectRecord): Promise<ReleaseFeatures> => ({
  ...(await appFeatures(project)),
  ...(await loginHints(project.dir, publishSourceOf(project))),
});
