/*
 * Passes requests about production access and the platform's access grant on to the cloud, after
 * turning the project id into the store app's id. No state is kept here; each handler answers with
 * what the cloud sent back.
 */
import { playStore } from '../../../shared/bridge/areas/release/play-store.ts';
import type { ProductionAccessOrder } from '../../cloud/endpoints/release.ts';
import type { PublishContext } from '../../publishing/publish-context.ts';
import type { OwnTaskRunner } from './tasks/own-task-runner.ts';

/** The application for production, and the platform's access to the app. The cloud keeps both. */
export function registerProdAccessHandlers(
  parts: Pick<PublishContext, 'handle' | 'cloud' | 'appStoreId'> & { ownTasks: OwnTaskRunner },
): void {
  const { handle, cloud, appStoreId, ownTasks } = parts;
  // Leaving out `order` is how the state handlers ask without ordering anything.
  const access = async (projectId: string, order?: ProductionAccessOrder) =>
    (await cloud.prodAccess(await appStoreId(projectId), order)).prodAccess;
  const grant = async (projectId: string, order?: { retry: boolean }) =>
    (await cloud.playGrant(await appStoreId(projectId), order)).grant;

  handle(playStore.prodAccessState, (_page, projectId) => access(projectId));
  handle(playStore.prodAccessDraft, (_page, projectId) => access(projectId, { action: 'draft' }));
  handle(playStore.prodAccessSave, (_page, projectId, answers) =>
    access(projectId, { action: 'save', answers }),
  );
  handle(playStore.prodAccessSubmit, async (_page, projectId, answers) => {
    const state = await access(projectId, { action: 'submit', answers });
    // The cloud may leave the submission to this machine. The round then starts at once but isn't
    // awaited, so the answer doesn't hang on a browser.
    if (state.where === 'local' && state.task?.status === 'confirmed') void ownTasks.kick();
    return state;
  });
  handle(playStore.playGrantState, (_page, projectId) => grant(projectId));
  // Anything but `true` asks without a retry.
  handle(playStore.playGrantRequest, (_page, projectId, retry) =>
    grant(projectId, { retry: retry === true }),
  );
}
