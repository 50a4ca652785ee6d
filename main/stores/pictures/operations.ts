import { preview } from '../../../shared/bridge/areas/preview.ts';
import { playStore } from '../../../shared/bridge/areas/release/play-store.ts';
import type { RegisterHandler } from '../../operations/registry.ts';
import type { ProjectManager } from '../../projects/manager.ts';
import type { PictureParts } from './store-pictures.ts';

export interface PictureOperationParts extends PictureParts {
  handle: RegisterHandler;
  projects: Pick<ProjectManager, 'get' | 'require'>;
}

const pictures = () => import('./store-pictures.ts');
const simulator = async () => (await import('./simulator.ts')).makeSimulator();
const targets = () => import('../../publishing/publish-target.ts');

/** Pictures for a store listing: from the preview, from the project's files and from the iPhone simulator. */
export function registerStorePictures(parts: PictureOperationParts): void {
  const { handle, projects } = parts;
  handle(playStore.captureReleaseShots, async (page, { projectId, ...asked }) =>
    (await pictures()).captureShots(parts, await projects.require(projectId), asked, (progress) => {
      if (!page.closed) page.push(playStore.onReleaseShotsProgress.channel, progress);
    }),
  );
  handle(playStore.reviewPlaytest, async (_page, projectId) =>
    (await pictures()).playtest(parts, await projects.require(projectId)),
  );
  handle(playStore.renderReleaseFeatureGraphic, async (_page, { projectId, ...words }) => ({
    dataUrl: await (await pictures()).featureGraphic(parts, await projects.require(projectId), words),
  }));
  handle(playStore.releaseIcon, async (_page, projectId) => ({
    dataUrl: await (await pictures()).appIcon(await projects.require(projectId)),
  }));

  handle(preview.simStatus, async (_page, projectId) => {
    const { resolvePublishTarget, isNativeOnly } = await targets();
    const { project, source } = await resolvePublishTarget(projects, projectId);
    const status = await (await simulator()).status(source.identifiers.iosBundleId);
    return { ...status, nativeOnly: await isNativeOnly(project) };
  });
  handle(preview.simOpen, async (_page, { projectId, udid }) => {
    const { source } = await (await targets()).resolvePublishTarget(projects, projectId);
    return (await simulator()).open(udid, source.identifiers.iosBundleId);
  });
  handle(preview.simCapture, async (_page, udid) => (await simulator()).capture(udid));
}
