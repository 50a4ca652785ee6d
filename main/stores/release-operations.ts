import { cloud as cloudRequests } from '../../shared/bridge/areas/cloud.ts';
import { appStore } from '../../shared/bridge/areas/release/app-store.ts';
import { playStore } from '../../shared/bridge/areas/release/play-store.ts';
import type { CloudApps } from '../cloud/apps/ensure-cloud-app.ts';
import { releaseFeatures } from '../publishing/drafts/privacy/release-features.ts';
import { saveReleaseDraft } from '../publishing/listing/edit-release-draft.ts';
import type { PublishContext } from '../publishing/publish-context.ts';
import type { OwnTaskRunner } from './play/tasks/own-task-runner.ts';

export interface ReleaseParts
  extends Pick<PublishContext, 'handle' | 'cloud' | 'projects' | 'listingSaved' | keyof CloudApps> {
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
  const { handle, cloud, appStoreId } = parts;

  handle(playStore.storeAppSet, async (_page, { projectId, ascAppId }) => {
    const { detail } = await parts.ensureCloudApp(projectId);
    return (await cloud.setAscAppId(detail.app.id, ascAppId)).app;
  });
  handle(
    appStore.appStoreState,
    async (_page, id) => (await cloud.appStoreState(await appStoreId(id))).appstore,
  );
  handle(
    appStore.appStoreSave,
    async (_page, { projectId, extras }) =>
      (await cloud.appStoreSave(await appStoreId(projectId), extras)).extras,
  );
  handle(appStore.appStoreAction, async (_page, { projectId, action }) => {
    await cloud.appStoreAction(await appStoreId(projectId), { action });
  });
}

function registerWorkflow(parts: ReleaseParts): void {
  const { handle, cloud, appStoreId, ownTasks } = parts;

  handle(playStore.releaseWorkflow, async (_page, { projectId, refresh, credential }) => {
    const { workflow } = await cloud.releaseWorkflow(await appStoreId(projectId), refresh, credential);
    if (workflow.draft.credential === 'own') ownTasks.poke();
    return workflow;
  });
  handle(playStore.saveReleaseDraft, async (_page, { projectId, draft, revision, draftOnly }) => {
    const app = { projectId, appId: await appStoreId(projectId) };
    return saveReleaseDraft(parts, app, draft, revision, draftOnly === true);
  });
  handle(
    playStore.requestReleaseAction,
    async (_page, { projectId, action, revision, credential, retry }) => {
      const answer = await cloud.releaseAction(
        await appStoreId(projectId),
        action,
        revision,
        credential,
        retry,
      );
      void ownTasks.kick();
      return answer;
    },
  );
  handle(
    playStore.uploadReleaseScreenshot,
    async (_page, { projectId, screenshot }) =>
      (await cloud.releaseScreenshot(await appStoreId(projectId), screenshot)).asset,
  );
  handle(
    playStore.createReviewLogin,
    async (_page, { projectId }) => (await cloud.releaseReviewLogin(await appStoreId(projectId))).reviewLogin,
  );
}

/** What the app's code tells about the stores' questions. */
function registerFeatures(parts: ReleaseParts): void {
  const { handle, cloud, projects } = parts;

  handle(playStore.releaseFeatures, async (_page, projectId) =>
    releaseFeatures(await projects.require(projectId)),
  );
  handle(playStore.publishReleasePrivacy, async (_page, { projectId, language, supportEmail, appName }) => {
    const appId = await parts.appStoreId(projectId);
    const features = await releaseFeatures(await projects.require(projectId));
    return cloud.releasePrivacyPublish(appId, language, supportEmail, appName, { ...features });
  });
}

function registerGooglePlay(parts: ReleaseParts): void {
  const { handle, cloud, appStoreId, cloudAppIdOf } = parts;

  handle(playStore.testerPool, async (_page, asked) =>
    cloud.testerPool(
      asked.action === 'notify' || asked.action === 'invite'
        ? { action: asked.action, appId: await appStoreId(asked.projectId) }
        : asked,
    ),
  );
  handle(playStore.playCreation, async (_page, projectId) => {
    const appId = await cloudAppIdOf(projectId);
    return appId ? ((await cloud.playCreation(appId)).creation ?? null) : null;
  });
  handle(playStore.requestPlayCreation, async (_page, { projectId, credential }) =>
    cloud.requestPlayCreation(await appStoreId(projectId), credential),
  );
  handle(
    playStore.confirmPlayCreation,
    async (_page, { projectId, consent }) =>
      (await cloud.confirmPlayCreation(await appStoreId(projectId), consent)).creation,
  );
  handle(cloudRequests.billingGet, async (_page, projectId) => {
    const appId = await cloudAppIdOf(projectId);
    return appId ? (await cloud.getBilling(appId)).billing : null;
  });
}
