import { cloud as cloudRequests } from '../../shared/bridge/areas/cloud.ts';
import { appStore } from '../../shared/bridge/areas/release/app-store.ts';
import { playStore } from '../../shared/bridge/areas/release/play-store.ts';
import { appStoreId } from '../publishing/app-store-id.ts';
import type { PublishContext } from '../publishing/context.ts';
import { appFeatures } from '../publishing/drafts/privacy/app-features.ts';
import { loginHints } from '../publishing/drafts/privacy/login-hints.ts';
import { publishSourceOf } from '../publishing/publish-target.ts';
import type { OwnTaskRunner } from './play/tasks/own-task-runner.ts';

export interface ReleaseParts
  extends Pick<PublishContext, 'handle' | 'cloud' | 'projects' | 'cloudAppId' | 'boundAppId'> {
  ownTasks: OwnTaskRunner;
}

/** An app's release in both stores, as far as the cloud sees to it. */
export function registerReleaseOperations(parts: ReleaseParts): void {
  registerAppStore(parts);
  registerWorkflow(parts);
  registerFeatures(parts);
  registerGooglePlay(parts);
}

function registerAppStore(parts: ReleaseParts): void {
  const { handle, cloud } = parts;
  const appIdOf = (projectId: string) => appStoreId(parts, projectId);

  handle(
    playStore.storeAppSet,
    async (_page, { projectId, ascAppId }) =>
      (await cloud.setAscAppId(await parts.cloudAppId(projectId), ascAppId)).app,
  );
  handle(
    appStore.appStoreState,
    async (_page, id) => (await cloud.appStoreState(await appIdOf(id))).appstore,
  );
  handle(
    appStore.appStoreSave,
    async (_page, { projectId, extras }) =>
      (await cloud.appStoreSave(await appIdOf(projectId), extras)).extras,
  );
  handle(appStore.appStoreAction, async (_page, { projectId, action }) => {
    await cloud.appStoreAction(await appIdOf(projectId), { action });
  });
}

function registerWorkflow(parts: ReleaseParts): void {
  const { handle, cloud, ownTasks } = parts;
  const appIdOf = (projectId: string) => appStoreId(parts, projectId);

  handle(playStore.releaseWorkflow, async (_page, { projectId, refresh, credential }) => {
    const { workflow } = await cloud.releaseWorkflow(await appIdOf(projectId), refresh, credential);
    if (workflow.draft.credential === 'own') ownTasks.poke();
    return workflow;
  });
  handle(playStore.saveReleaseDraft, async (_page, { projectId, draft, revision, draftOnly }) =>
    cloud.saveReleaseDraft(await appIdOf(projectId), draft, revision, draftOnly === true),
  );
  handle(
    playStore.requestReleaseAction,
    async (_page, { projectId, action, revision, credential, retry }) => {
      const answer = await cloud.releaseAction(await appIdOf(projectId), action, revision, credential, retry);
      void ownTasks.kick();
      return answer;
    },
  );
  handle(
    playStore.uploadReleaseScreenshot,
    async (_page, { projectId, screenshot }) =>
      (await cloud.releaseScreenshot(await appIdOf(projectId), screenshot)).asset,
  );
  handle(
    playStore.createReviewLogin,
    async (_page, { projectId }) => (await cloud.releaseReviewLogin(await appIdOf(projectId))).reviewLogin,
  );
}

/** What the app's code tells about the stores' questions. */
function registerFeatures(parts: ReleaseParts): void {
  const { handle, cloud, projects } = parts;

  handle(playStore.releaseFeatures, async (_page, projectId) => {
    const project = await projects.require(projectId);
    return { ...(await appFeatures(project)), ...(await loginHints(project.dir, publishSourceOf(project))) };
  });
  handle(playStore.publishReleasePrivacy, async (_page, { projectId, language, supportEmail, appName }) => {
    const appId = await appStoreId(parts, projectId);
    const features = await appFeatures(await projects.require(projectId));
    return cloud.releasePrivacyPublish(appId, language, supportEmail, appName, { ...features });
  });
}

function registerGooglePlay(parts: ReleaseParts): void {
  const { handle, cloud, boundAppId } = parts;
  const appIdOf = (projectId: string) => appStoreId(parts, projectId);

  handle(playStore.testerPool, async (_page, asked) =>
    cloud.testerPool(
      asked.action === 'notify' || asked.action === 'invite'
        ? { action: asked.action, appId: await appIdOf(asked.projectId) }
        : asked,
    ),
  );
  handle(playStore.playCreation, async (_page, projectId) => {
    const appId = await boundAppId(projectId);
    return appId ? ((await cloud.playCreation(appId)).creation ?? null) : null;
  });
  handle(playStore.requestPlayCreation, async (_page, { projectId, credential }) =>
    cloud.requestPlayCreation(await appIdOf(projectId), credential),
  );
  handle(
    playStore.confirmPlayCreation,
    async (_page, { projectId, consent }) =>
      (await cloud.confirmPlayCreation(await appIdOf(projectId), consent)).creation,
  );
  handle(cloudRequests.billingGet, async (_page, projectId) => {
    const appId = await boundAppId(projectId);
    return appId ? (await cloud.getBilling(appId)).billing : null;
  });
}
