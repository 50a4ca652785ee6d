/*
 * Registers an app in Google Play, either by a hosted task or in the person's own account.
 * `askForCreation` records what is to be registered and makes sure a task exists, whoever calls
 * it. For an own account the POST route then takes the holder's consent, and the PATCH route
 * passes the reported outcome to `finishTask`. Both go through `ownTask`, so they work only after
 * a local task was asked for. What a reader gets back is put together by `told` from the task and
 * the stored request.
 */
import type { SubmitTrack } from '../../../../shared/records/publishing/cloud-app.ts';
import type { PlayCreationTask } from '../../../../shared/records/publishing/release-workflow.ts';
import type { StoredApp } from '../../apps.ts';
import type { Cloud } from '../../cloud.ts';
import { notFound, Refusal, type Routes, textOf } from '../../http/router.ts';
import { storeKnows } from '../add-submission.ts';
import { upToDate } from '../catch-up.ts';
import { changePlay, ensureTask, finishTask, playOf, taskStatus } from './tasks.ts';
import { packageOf } from './workflow.ts';

const languages = ['zh-CN', 'en-US', 'id'] as const;

/** A build that was refused for want of the app is submitted once the app is there. */
export function askForCreation(
  cloud: Cloud,
  stored: StoredApp,
  local: boolean,
  refused?: { buildId: string; track: SubmitTrack },
): void {
  const release = cloud.releases.of(stored.app.id);
  ensureTask(cloud, stored, 'creation', local);
  changePlay(cloud, stored, (play) => {
    const locale = release.draft?.listing.language ?? 'en-US';
    // The order of the spreads decides who wins: the defaults yield to an earlier request, and
    // that yields to a newly refused build. Asking again without `refused` thus keeps the earlier
    // build and its track. The package comes last because it has to follow the app as it is now.
    play.creation = {
      track: 'closed',
      locale,
      ...play.creation,
      ...refused,
      package: packageOf(stored.app, release),
    };
  });
}

/** The registration of an app in Google Play. */
export function creation(cloud: Cloud): Routes {
  const { owned, shared } = upToDate(cloud);
  const recordOf = ({ app }: StoredApp) => playOf(cloud.releases.of(app.id));

  function told(stored: StoredApp, isOwner = true): PlayCreationTask | null {
    const { tasks, creation: asked } = recordOf(stored);
    const task = tasks.creation;
    if (!task || !asked) return null;
    const status = taskStatus(task, cloud.now());
    // An ended task without an error is 'verified' elsewhere and is called 'done' here. The error
    // is given for a failed task only.
    return {
      taskId: task.id,
      appName: stored.app.name,
      package: asked.package,
      track: asked.track,
      defaultLocale: asked.locale,
      local: task.local,
      canConfirm: task.local && isOwner,
      status: status === 'verified' ? 'done' : status,
      notificationSent: !task.local,
      error: status === 'failed' ? task.error : undefined,
    };
  }

  // Gives 404 while nothing was asked for and 403 for a hosted task. The POST handler edits the
  // `asked` and `task` it gets from here, so they have to be the record's own objects and not
  // copies.
  function ownTask(stored: StoredApp) {
    const { tasks, creation: asked } = recordOf(stored);
    if (!tasks.creation || !asked) throw notFound();
    if (!tasks.creation.local) throw new Refusal(403, texts.holderOnly);
    return { task: tasks.creation, asked, status: taskStatus(tasks.creation, cloud.now()) };
  }

  return {
    'GET /api/apps/:appId/play-creation': shared((_call, stored, user) => ({
      creation: told(stored, stored.owner === user.id),
    })),
    'PUT /api/apps/:appId/play-creation': owned(({ body }, stored) => {
      // An app the store knows already gets no task.
      if (storeKnows(cloud, stored, { platform: 'android' })) return { existed: true, notified: false };
      // Anything but 'shared' counts as the person's own account, a missing value too.
      const local = body.credential !== 'shared';
      askForCreation(cloud, stored, local);
      return { existed: false, notified: !local };
    }),
    'POST /api/apps/:appId/play-creation': owned(({ body }, stored) => {
      const { task, asked, status } = ownTask(stored);
      const locale = languages.find((one) => one === body.locale);
      const agreed = body.developerPolicy === true && body.exportCompliance === true;
      // The consent holds for the details that were shown, so it is refused if the package or the
      // name has changed since.
      const current = body.package === asked.package && body.appName === stored.app.name;
      if (body.version !== 'play-create-v1' || !locale || !agreed || !current)
        throw new Refusal(400, texts.consent);
      // Clearing `endedAt` and `error` opens a failed task again for another try. A verified one
      // is left alone, or a repeated consent would undo the registration's status.
      if (status !== 'verified') {
        changePlay(cloud, stored, () => {
          asked.locale = locale;
          Object.assign(task, { confirmedAt: cloud.now(), endedAt: undefined, error: undefined });
        });
      }
      return { creation: told(stored) };
    }),
    'PATCH /api/apps/:appId/play-creation': owned(({ body }, stored) => {
      const { task, status } = ownTask(stored);
      if (status === 'pending') throw new Refusal(409, texts.consent);
      // Any status but 'done' is a failure. It needs a text that isn't empty, because `taskStatus`
      // takes an ended task without an error for verified.
      const error = body.status === 'done' ? undefined : textOf(body.error) || 'failed';
      const outcome = { at: cloud.now(), error, playAppId: textOf(body.play_app_id) };
      if (status !== 'verified') finishTask(cloud, stored, task, outcome);
      return { creation: told(stored) };
    }),
  };
}

const texts = {
  holderOnly: {
    zh: '只有账号负责人能做这一步',
    en: "Only the account's holder can do this",
    id: 'Hanya pemegang akun yang bisa melakukan ini',
  },
  consent: {
    zh: '请核对应用资料，并确认两项声明',
    en: "Check the app's details and accept both declarations",
    id: 'Periksa data app dan setujui kedua pernyataan',
  },
};
