/*
 * Keeps the tasks of an app's Play record and works out how far they are. There is no timer:
 * `taskStatus` derives the status from the stored times, and `finishDueTasks` has to be called
 * before the effects of a hosted task show in the record. `ensureTask` makes a task, and
 * `finishTask` ends it and writes down what follows. Changes go through `changePlay`, which also
 * gives a release its first record.
 */
import { randomInt, randomUUID } from 'node:crypto';
import type { ReleaseTask } from '../../../../shared/records/publishing/release-workflow.ts';
import type { StoredApp } from '../../apps.ts';
import { timeText } from '../../builds/progress.ts';
import type { Release } from '../../builds/releases.ts';
import type { Cloud } from '../../cloud.ts';
import { addSubmission } from '../add-submission.ts';
import type { PlayRecord, StoredTask, TaskKind } from './play-record.ts';

/**
 * For a release without a record this is a new object that belongs to nothing, so edits to it are
 * lost unless `changePlay` attaches it.
 */
export const playOf = (release: Release): PlayRecord => release.play ?? { tasks: {} };

export const changePlay = <R>(cloud: Cloud, { app }: StoredApp, edit: (play: PlayRecord) => R): R =>
  cloud.releases.change(app.id, (release) => {
    release.play = playOf(release);
    return edit(release.play);
  });

export const steps = ['open', 'countries', 'list', 'verify', 'select'] as const;

export function taskStatus(task: StoredTask, now: number): ReleaseTask['status'] {
  // The end is looked at first, because an ended task keeps its time of confirmation. An error on
  // a task that hasn't ended is only the plan for it.
  if (task.endedAt !== undefined) return task.error ? 'failed' : 'verified';
  if (task.confirmedAt === undefined || now < task.confirmedAt) return 'pending';
  return progressOf(task, now) ? 'running' : 'confirmed';
}

/** A hosted task waits in the queue for as long as each of its steps takes. */
function progressOf(task: StoredTask, now: number): ReleaseTask['progress'] {
  if (task.local || task.confirmedAt === undefined) return task.progress;
  // The time is cut into six parts for five steps, and the first part is the wait. With 60
  // seconds, 5 gives no step, 15 gives 'open' and 55 gives 'select'.
  const step = steps[Math.floor(((now - task.confirmedAt) / task.takesMs) * (steps.length + 1)) - 1];
  return step && { step };
}

export function taskAt(task: StoredTask | undefined, now: number): ReleaseTask | undefined {
  if (!task) return undefined;
  const status = taskStatus(task, now);
  return {
    id: task.id,
    status,
    createdAt: timeText(task.at),
    notified: true,
    ...(status === 'failed' && { error: task.error }),
    ...(status === 'running' && {
      startedAt: timeText(task.confirmedAt ?? task.at),
      progress: progressOf(task, now),
    }),
  };
}

/** Answers the task of this kind that is under way, or else a new one. */
export function ensureTask(cloud: Cloud, stored: StoredApp, kind: TaskKind, local: boolean): StoredTask {
  const known = playOf(cloud.releases.of(stored.app.id)).tasks[kind];
  // A task for the other kind of account isn't reused. The new one takes its place.
  if (known && known.endedAt === undefined && known.local === local) return known;
  const { storeTaskMs, storeTasksWait, storeTaskFailure } = cloud.settings;
  const at = cloud.now();
  const task: StoredTask = { id: randomUUID(), kind, at, takesMs: storeTaskMs, local };
  // Registering in one's own account needs the consent form, so such a task starts unconfirmed and
  // without a mail.
  const needsConsent = local && kind === 'creation';
  // A hosted task stays pending for half its duration. With 60 seconds it is confirmed at 30 and
  // ends at 90.
  if (!storeTasksWait && !needsConsent) task.confirmedAt = local ? at : at + storeTaskMs / 2;
  if (!local && storeTaskFailure) task.error = storeTaskFailure;
  changePlay(cloud, stored, ({ tasks }) => Object.assign(tasks, { [kind]: task }));
  if (storeTasksWait && !needsConsent) {
    const to = (local && cloud.accounts.find(stored.owner)?.email) || 'holder@example.com';
    const text = `${cloud.address}/store/release/${task.id}`;
    cloud.mailbox.send({ to, subject: `${stored.app.name}: ${kind}`, text });
  }
  return task;
}

/** Ends the hosted tasks whose time is over. */
export function finishDueTasks(cloud: Cloud, stored: StoredApp): void {
  for (const task of Object.values(playOf(cloud.releases.of(stored.app.id)).tasks)) {
    if (task.local || task.endedAt !== undefined || task.confirmedAt === undefined) continue;
    // The end follows from the task's own times, so a late call doesn't move what is dated from
    // it.
    const end = task.confirmedAt + task.takesMs;
    if (end <= cloud.now()) finishTask(cloud, stored, task, { at: end, error: task.error });
  }
}

export function finishTask(
  cloud: Cloud,
  stored: StoredApp,
  task: StoredTask,
  { at, error, playAppId }: { at: number; error?: string; playAppId?: string },
): void {
  changePlay(cloud, stored, (play) => {
    Object.assign(task, { endedAt: at, error });
    // A failure ends the task and changes nothing else in the record.
    if (error) return;
    // The first start stays, so repeating the task for changed testers doesn't restart the test.
    if (task.kind === 'testers') play.testStartedAt ??= at;
    if (task.kind === 'setup') play.setupDone = true;
    if (task.kind === 'review') play.productionMarketsApplied = true;
    if (task.kind === 'prod_access') play.productionAccessAt = at + cloud.settings.submissionMs;
    if (task.kind !== 'creation') return;
    // Without a reported id a random one of 13 digits is made.
    play.appId = playAppId || String(randomInt(1e12, 1e13));
    // If no build was refused there is no id to match, and nothing is submitted.
    const refused = cloud.releases.of(stored.app.id).builds.find(({ id }) => id === play.creation?.buildId);
    if (refused && play.creation) addSubmission(cloud, stored, refused, play.creation.track, at);
  });
}
