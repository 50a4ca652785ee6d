import type { CloudApp } from '../../../shared/records/publishing/cloud-app.ts';
import type { StoredApp } from '../apps.ts';
import { buildStatus, endOf, submissionStatus } from '../builds/progress.ts';
import type { Release } from '../builds/releases.ts';
import type { Cloud } from '../cloud.ts';
import { addSubmission, newAscAppId, storeKnows } from './add-submission.ts';
import { finishDueTasks } from './play/tasks.ts';

type Wrap = Cloud['apps']['owned'];

/** The guards of an app's routes, for handlers that must see what has happened to it since the last request. */
export function upToDate(cloud: Cloud): { owned: Wrap; shared: Wrap } {
  const after =
    (guard: Wrap): Wrap =>
    (handler) =>
      guard((call, stored, user) => {
        catchUp(cloud, stored);
        return handler(call, stored, user);
      });
  return { owned: after(cloud.apps.owned), shared: after(cloud.apps.shared) };
}

/** Does what has fallen due, dated when it was due. No timer runs, so a stopped cloud misses nothing. */
export function catchUp(cloud: Cloud, stored: StoredApp): void {
  finishRegistration(cloud, stored);
  finishDueTasks(cloud, stored);
  submitReadyBuilds(cloud, stored);
  const stage = stageOf(cloud.releases.of(stored.app.id), cloud.now());
  if (stages.indexOf(stage) > stages.indexOf(stored.app.stage)) cloud.apps.change(stored, { stage });
}

function finishRegistration(cloud: Cloud, stored: StoredApp) {
  const { ascSetup, builds } = cloud.releases.of(stored.app.id);
  if (!ascSetup || stored.app.asc_app_id || cloud.now() < endOf(ascSetup)) return;
  cloud.apps.change(stored, { asc_app_id: newAscAppId() });
  const build = builds.find((one) => one.id === ascSetup.buildId);
  if (build) addSubmission(cloud, stored, build, 'testflight', endOf(ascSetup));
}

function submitReadyBuilds(cloud: Cloud, stored: StoredApp) {
  const { builds, draft } = cloud.releases.of(stored.app.id);
  for (const build of builds.toReversed()) {
    if (!build.autoSubmit || build.autoSubmitSeen || buildStatus(build, cloud.now()) !== 'ready') continue;
    cloud.releases.change(stored.app.id, () => Object.assign(build, { autoSubmitSeen: true }));
    if (draft?.content.reviewConfirmed && storeKnows(cloud, stored, build))
      addSubmission(cloud, stored, build, build.autoSubmit, endOf(build));
  }
}

/** Never `store`: by that an app is marked as being in one, wherever it is listed. */
const stages: CloudApp['stage'][] = ['draft', 'testing', 'internal'];

function stageOf({ builds, submissions }: Release, now: number): CloudApp['stage'] {
  if (submissions.some((one) => submissionStatus(one, now) === 'done')) return 'internal';
  return builds.some((one) => one.profile === 'preview' && buildStatus(one, now) === 'ready')
    ? 'testing'
    : 'draft';
}
