/*
 * Connects the app's requests about push keys to `PushKeys` and the backend writer, and returns
 * the function that checks capabilities before an iOS build. The handlers are registered at once,
 * but the modules behind them load with the first request, and every later request uses the same
 * instance. The returned function doesn't go through that instance: it imports its own module and
 * takes what it needs from `parts`.
 */
import { join } from 'node:path';
import { appStore } from '../../../shared/bridge/areas/release/app-store.ts';
import type { PublishTarget } from '../../publishing/publish-target.ts';
import type { PushParts } from './parts.ts';

/** Offers the push key's operations, and answers the capabilities for an iOS build. Both are loaded when first used. */
export function registerPushKeyHandlers(parts: PushParts) {
  const { handle, cloud, ensureCloudApp } = parts;
  const load = async () => {
    const [{ PushKeys }, { backendWriter }] = await Promise.all([
      import('./push-keys.ts'),
      import('./write-to-backend.ts'),
    ]);
    // The backend writer gets the same `PushKeys` that the other handlers use.
    const keys = new PushKeys(parts);
    return { keys, toBackend: backendWriter(parts, keys) };
  };
  let loaded: ReturnType<typeof load> | undefined;
  const room = () => {
    // The promise is kept, not its result, so requests that arrive during the first load wait for
    // it and don't start a second one.
    loaded ??= load();
    return loaded;
  };
  const keys = async () => (await room()).keys;

  handle(appStore.iosPushState, async (_page, projectId) => (await keys()).state(projectId));
  handle(appStore.iosPushPick, async (_page, { projectId, teamId }) =>
    (await keys()).pick(projectId, teamId),
  );
  handle(appStore.iosPushVerify, async (_page, { projectId, teamId }) =>
    (await keys()).verify(projectId, teamId),
  );
  handle(appStore.iosPushRemove, async (_page, projectId) => (await keys()).remove(projectId));
  handle(appStore.iosPushCopy, async (_page, { projectId, what }) => (await keys()).copy(projectId, what));
  handle(appStore.iosPushAuto, async (_page, projectId) => (await keys()).fromCloud(projectId));
  handle(appStore.iosPushBrowser, async (_page, { projectId, teamId }) =>
    (await keys()).fromPortal(projectId, teamId),
  );
  handle(appStore.iosPushBackend, async (_page, request) => (await room()).toBackend(request));

  return async ({ project, source }: PublishTarget): Promise<void> => {
    const { ensureCapabilities } = await import('./ensure-capabilities.ts');
    await ensureCapabilities({
      ...parts,
      appDir: join(project.dir, source.appRoot),
      bundleId: source.identifiers.iosBundleId,
      // The cloud app is ensured only when the check is called, so a build without such
      // entitlements never needs one. A failure here counts as a failed check, which is logged.
      async check(bundleId, caps) {
        const { app } = (await ensureCloudApp(project.id)).detail;
        return cloud.checkCapabilities(app.id, bundleId, caps);
      },
    });
  };
}
