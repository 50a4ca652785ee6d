/*
 * Hands queued tasks to the signed-in user's computer, takes in its reports and shows both as an
 * app's activity. A task is stored unclaimed, is claimed by the first poll that finds it and can
 * be reported on only after that. The routes work on one kept list, in which a task belongs to a
 * user through the id of its app.
 */
import { randomUUID } from 'node:crypto';
import { asObject, type JsonObject } from '../../../shared/as-object.ts';
import type { RemoteActivity } from '../../../shared/bridge/areas/activity.ts';
import type { Cloud } from '../cloud.ts';
import type { Spoken } from '../http/language.ts';
import { notFound, type Routes, type Said, textOf } from '../http/router.ts';
import { timeText } from './progress.ts';

/** Work for the computer that holds an app's code. */
export type TaskOrder = { app_id: string } & (
  | { kind: 'build'; platform: string }
  | { kind: string; payload?: JsonObject }
);

export interface QueuedTask {
  id: string;
  at: number;
  app_id: string;
  kind: string;
  platform: string;
  payload: JsonObject;
  claimed: boolean;
  /**
   * Missing until the computer answers. Its presence alone ends the running state, even when it is
   * an empty object.
   */
  report?: JsonObject;
}

/** The queues that the application works off, and the activity that tells of them. Only tests fill them. */
export function queues(cloud: Cloud, { controls }: { controls: boolean }): Routes {
  const { accounts, apps } = cloud;
  const kept = cloud.keep<{ tasks: QueuedTask[] }>(
    'tasks',
    { tasks: [] },
    { tasks: [{ id: 'string', at: 'number', app_id: 'string', kind: 'string' }] },
  );
  const tasksOf = (own: { app: { id: string } }[]) =>
    kept.value.tasks.filter((task) => own.some(({ app }) => app.id === task.app_id));

  const report = accounts.signedIn(({ params, body }, user) => {
    // An unclaimed task and one of an app that isn't the user's give the same not-found error as
    // an unknown id. A repeated report replaces the one before.
    const task = tasksOf(apps.ofUser(user)).find((one) => one.id === params.id && one.claimed);
    if (!task) throw notFound();
    kept.change(() => Object.assign(task, { report: body }));
  });

  // These paths join the result only when controls is true.
  const testRoutes: Routes = {
    'GET /dev/tasks': () => kept.value,
    'POST /dev/tasks': ({ body }) => {
      const task: QueuedTask = {
        id: randomUUID(),
        at: cloud.now(),
        app_id: textOf(body.app_id),
        kind: textOf(body.kind),
        platform: textOf(body.platform),
        payload: asObject(body.payload) ?? {},
        claimed: false,
      };
      kept.change(({ tasks }) => tasks.push(task));
      return task;
    },
  };

  return {
    'GET /api/desktop/mcp-builds': accounts.signedIn((_call, user) => {
      const waiting = tasksOf(apps.ofUser(user)).filter((task) => !task.claimed);
      // This GET changes state: each task is handed out once, so the next poll won't bring it
      // again even if this answer gets lost. waiting is filtered before the marking and still
      // holds the tasks for the answer below.
      for (const task of waiting) kept.change(() => Object.assign(task, { claimed: true }));
      return {
        tasks: waiting
          .filter(({ kind }) => kind === 'build')
          .map(({ id, app_id, platform }) => ({ id, app_id, platform })),
        localTasks: waiting
          .filter(({ kind }) => kind !== 'build')
          .map(({ id, app_id, kind, payload }) => ({ id, app_id, kind, payload })),
      };
    }),
    'POST /api/desktop/mcp-builds/:id': report,
    'POST /api/desktop/local-tasks/:id': report,
    'GET /api/apps/:appId/activity': apps.owned(({ locale }, stored) => ({
      timeline: tasksOf([stored])
        .map((task) => activityOf(task, locale))
        .reverse(),
    })),
    ...(controls && testRoutes),
  };
}

/**
 * A task counts as running from the moment it is queued, claimed or not. After the report, an
 * error text makes it failed, and its absence makes it ok.
 */
function activityOf({ id, at, kind, platform, report }: QueuedTask, locale: Spoken): RemoteActivity {
  // An empty error falls through to fallback, and two empty texts become undefined: { error: '',
  // fallback: 'No device' } gives 'No device'.
  const error = textOf(report?.error) || textOf(report?.fallback) || undefined;
  return {
    id,
    at: timeText(at),
    source: 'cloud',
    title: titles.get(kind)?.[locale] ?? kind,
    detail: platform,
    state: !report ? 'running' : error ? 'failed' : 'ok',
    error,
  };
}

/**
 * A kind without an entry here is shown under its raw name.
 */
const titles = new Map<string, Said>([
  ['build', { zh: '打包', en: 'Build', id: 'Build' }],
  ['store_shots', { zh: '商店截图', en: 'Store screenshots', id: 'Tangkapan layar toko' }],
  ['preflight_check', { zh: '发布前检查', en: 'Pre-publish check', id: 'Pemeriksaan sebelum terbit' }],
]);
