import { publish } from '../../../shared/bridge/areas/release/publish.ts';
import { storePlatforms } from '../../../shared/products/store-platforms.ts';
import type { RemoteBuildEvent } from '../../../shared/records/publishing/publishing.ts';
import { unlessGone } from '../../operations/errors.ts';
import type { BoardHooks, PublishingParts } from '../../publishing/board/parts.ts';
import { checkRefusal } from '../../publishing/errors.ts';
import type { Clock } from './clock.ts';
import { SubmissionTracker } from './submission-tracker.ts';
import { type SubmitParts, startSubmission, submitBuild } from './submit.ts';
import { TestflightWatcher } from './watchers/testflight-watcher.ts';

export interface SubmissionParts extends SubmitParts, Pick<PublishingParts, 'handle' | 'log'> {
  userDataDir: string;
  notify(event: RemoteBuildEvent): void;
  clock?: Clock;
}

/** Offers the ways of a build into a store, and answers what the board's builds ask for. */
export function registerSubmissions(parts: SubmissionParts) {
  const { handle, cloud, appStoreId, cloudAppIdOf, autoSubmits } = parts;
  const tracker = new SubmissionTracker();
  const testflight = watchTestflight(parts);

  handle(publish.submitStart, (_page, { projectId, track, credential, buildId }) => {
    const request = { track, credential: credential ?? 'own', buildId };
    return tracker.run(projectId, request, () => startSubmission(parts, projectId, request));
  });
  handle(publish.submitPending, async (_page, projectId, platform) => {
    const awaited = await autoSubmits.status(projectId, platform, await cloudAppIdOf(projectId));
    return awaited ?? tracker.pending(projectId, platform);
  });
  handle(publish.submitCancelAuto, (_page, projectId, platform) => autoSubmits.optOut(projectId, platform));

  handle(
    publish.submitGet,
    async (_page, { projectId, submissionId }) =>
      (await cloud.getSubmission(await appStoreId(projectId), submissionId)).submission,
  );
  handle(publish.submitList, async (_page, projectId) => {
    const appId = await cloudAppIdOf(projectId);
    const listed = appId && (await unlessGone(cloud.listSubmissions(appId)));
    return listed ? listed.submissions : [];
  });

  handle(publish.publishSubmit, async (_page, { projectId, buildId, track }) => {
    await testflight.cancel(projectId, buildId);
    return submitBuild(parts, projectId, { buildId, track }).catch((error: unknown) => ({
      blocked: checkRefusal(error),
    }));
  });
  return {
    testflight,
    buildBegun: (projectId, platform) => tracker.forgetFailure(projectId, platform),
    async watchBuild(projectId, build) {
      const byCloud = build.auto_submit === 'testflight';
      const outcome = await testflight.watch(projectId, build.id, undefined, byCloud);
      if (outcome !== 'skipped')
        parts.notify({ projectId, target: 'ios', phase: 'end', ok: outcome === 'uploaded' });
    },
    async buildRemoved(projectId, buildId) {
      const meant = storePlatforms.filter((os) => autoSubmits.get(projectId, os)?.buildId === buildId);
      for (const os of meant) await autoSubmits.cancel(projectId, os);
      await testflight.cancel(projectId, buildId);
    },
  } satisfies BoardHooks;
}

function watchTestflight(parts: SubmissionParts): TestflightWatcher {
  const { client, appStoreId, userDataDir, log } = parts;
  return new TestflightWatcher(
    {
      userDataDir,
      log,
      async status(id, buildId) {
        const builds = await client.listBuilds(await appStoreId(id));
        return builds.find((one) => one.id === buildId)?.status ?? null;
      },
      async submit(id, buildId) {
        const answer = await submitBuild(parts, id, { buildId, track: 'testflight' });
        if ('blocked' in answer) throw new Error(answer.blocked.message);
      },
      allowed: async (id) => client.reviewConfirmed(await appStoreId(id)),
      existing: async (id, buildId) => client.hasSubmission(await appStoreId(id), buildId),
    },
    parts.clock,
  );
}
