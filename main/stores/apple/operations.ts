import type { Dialogs } from '../../../desktop/system.ts';
import {
  type AppleBindState,
  appStore,
  type PrivacyFillResult,
} from '../../../shared/bridge/areas/release/app-store.ts';
import { playStore } from '../../../shared/bridge/areas/release/play-store.ts';
import type { AgentTools } from '../../agent/tools/options.ts';
import { replayRejection } from '../../cloud/replay/store.ts';
import { AppError, messageOf } from '../../operations/errors.ts';
import type { PublishContext } from '../../publishing/publish-context.ts';
import type { PackLoader } from '../pack/pack-loader.ts';
import { AppleBindFlow } from './binding/bind-flow.ts';
import type { Sites } from './sites.ts';

export interface AppleParts
  extends Pick<PublishContext, 'handle' | 'cloud' | 'projects' | 'appStoreId' | 'ensureCloudApp'> {
  sites: Sites;
  pack: Pick<PackLoader, 'getStorePack'>;
  dialogs: Pick<Dialogs, 'open'>;
  sendBindState(state: AppleBindState): void;
  /** The agent of this project has begun a binding. */
  showBinding(projectId: string): void;
}

/** What is done in App Store Connect with the person's own account. Each piece is loaded when first used. */
export function registerAppStoreAutomation(parts: AppleParts) {
  const flow = registerBinding(parts);
  registerChores(parts);
  registerReview(parts);
  return {
    isBinding: () => flow.running,
    async bindTools(projectId: string): Promise<AgentTools> {
      const { appleBindTools } = await import('./binding/bind-tools.ts');
      return appleBindTools(flow, () => parts.showBinding(projectId));
    },
  };
}

function registerBinding({ handle, cloud, sites, sendBindState }: AppleParts): AppleBindFlow {
  const flow = new AppleBindFlow({
    send: sendBindState,
    listCreds: async () => (await cloud.storeCredentials()).credentials,
    saveApple: (credential) => cloud.setStoreCredential('apple', credential),
    async generate(...given) {
      const { generateAscApiKey } = await import('./binding/generate-key.ts');
      return generateAscApiKey(sites, ...given);
    },
  });
  handle(appStore.appleBindStart, () => {
    void flow.start();
    return flow.state;
  });
  handle(appStore.appleBindState, () => flow.state);
  handle(appStore.appleBindAnswer, (_page, answer) => flow.respond(answer));
  handle(appStore.appleBindCancel, () => flow.cancel());
  handle(
    appStore.applePreferShared,
    async (_page, preferShared) => (await cloud.patchStoreCredential('apple', { preferShared })).credentials,
  );
  return flow;
}

function registerChores(parts: AppleParts): void {
  const { handle, cloud, sites, pack } = parts;

  /** Apple takes a bundle id once: an app of which the cloud hasn't heard yet isn't registered again. */
  const untold = new Map<string, string>();

  handle(playStore.storeAscCreate, async (_page, { projectId, ...app }) => {
    const appId = (await parts.ensureCloudApp(projectId)).detail.app.id;
    const { createAscApp } = await import('./connect/create-app.ts');
    const ascAppId = untold.get(app.bundleId) ?? (await createAscApp(sites, await pack.getStorePack(), app));
    untold.set(app.bundleId, ascAppId);
    await cloud.setAscAppId(appId, ascAppId).catch((error: unknown) => {
      throw new AppError('asc.createUntold', { ascAppId, reason: messageOf(error) });
    });
    untold.delete(app.bundleId);
    return { ascAppId };
  });
  handle(
    appStore.appStorePrivacy,
    async (_page, { projectId, ascAppId, hash, done }): Promise<PrivacyFillResult> => {
      const appId = await parts.appStoreId(projectId);
      if (done) {
        await cloud.appStoreAction(appId, { action: 'privacyDone', hash });
        return { ok: true, auto: false };
      }
      const { runAppPrivacyFill } = await import('./connect/fill-privacy.ts');
      return runAppPrivacyFill(parts, appId, ascAppId);
    },
  );
}

function registerReview(parts: AppleParts): void {
  const { handle, cloud, sites, projects } = parts;

  handle(appStore.appStoreRejection, async (_page, { ascAppId, login }) => {
    const { readReviewRejection } = await import('./review/read-rejection.ts');
    return replayRejection(cloud.replay, ascAppId) ?? readReviewRejection(sites, ascAppId, login);
  });
  handle(
    appStore.reviewAttachments,
    async (_page, id) => (await cloud.reviewAttachments(await parts.appStoreId(id))).attachments,
  );
  handle(appStore.reviewDocs, async (_page, projectId) => {
    const project = await projects.get(projectId);
    const { readReviewDocs } = await import('./review/review-docs.ts');
    return project ? readReviewDocs(project.dir) : { reply: null, script: null };
  });
  handle(appStore.reviewVideoUpload, async (page, projectId) => {
    const appId = await parts.appStoreId(projectId);
    const file = await chooseVideo(parts);
    if (!file) return { ok: false, canceled: true } as const;
    const { uploadReviewVideo } = await import('./review/upload-video.ts');
    const fileName = await uploadReviewVideo(cloud, appId, file, (sent, total) =>
      page.push(appStore.onReviewVideoProgress.channel, { projectId, sent, total }),
    );
    return { ok: true, fileName } as const;
  });
}

async function chooseVideo({ cloud, dialogs }: AppleParts): Promise<string | undefined> {
  if (cloud.replay && process.env.TOVA_REPLAY_VIDEO) return process.env.TOVA_REPLAY_VIDEO;
  const [file] = await dialogs.open({ filters: [{ name: 'Video', extensions: ['mov', 'mp4', 'm4v'] }] });
  return file;
}
