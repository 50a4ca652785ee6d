import { appendFileSync } from 'node:fs';
import { join } from 'node:path';
import { sleep } from '../../../common/waiting/sleep.ts';
import { CloudError } from '../../operations/errors.ts';
import { settleReplayBuilds } from './builds.ts';
import type { ReplayAnswer } from './replay-answer.ts';
import type { ReplayStore } from './store.ts';
import { fakeWrite } from './writes.ts';

/** Belongs to no single app. */
const sharedPath = '/api/store/credentials';

const withoutQuery = (path: string) => path.split('?', 1)[0] ?? path;

/** `undefined`: the request concerns no recorded app and goes to the cloud. */
export function replayAnswer(
  store: ReplayStore | null,
  path: string,
  method = 'GET',
  body = '',
): ReplayAnswer | undefined {
  if (!store) return undefined;
  const reads = method.toUpperCase() === 'GET';
  const bare = withoutQuery(path);
  if (reads && bare === sharedPath) {
    const recorded = [...store.apps.values()].find((routes) => Object.hasOwn(routes, sharedPath));
    if (recorded) return { kind: 'get', body: recorded[sharedPath] };
  }
  const appId = replayAppId(store, path);
  const routes = appId === undefined ? undefined : store.apps.get(appId);
  if (appId === undefined || !routes) {
    return !reads && namesReplayApp(store, path + body) ? { kind: 'blocked' } : undefined;
  }
  const appPath = `/api/apps/${appId}`;
  if (!reads) {
    const answer = fakeWrite(routes, appPath, { path: bare, method, body });
    const label = { get: 'FAKE', blocked: 'BLOCKED', error: '' }[answer.kind];
    note(store, 'journal.log', label || `ERROR ${'status' in answer && answer.status}`, method, bare);
    return answer;
  }
  settleReplayBuilds(routes, appPath);
  const recorded = [path, bare].find((one) => Object.hasOwn(routes, one));
  if (recorded !== undefined) return { kind: 'get', body: routes[recorded] };
  note(store, 'misses.log', 'GET', path);
  return { kind: 'miss' };
}

function replayAppId(store: ReplayStore, path: string): string | undefined {
  const url = new URL(path, 'http://cloud');
  const inPath = /^\/api\/apps\/([^/]+)/.exec(url.pathname)?.[1];
  return [inPath, url.searchParams.get('appId'), url.searchParams.get('app_id')].find(
    (id): id is string => typeof id === 'string' && store.apps.has(id),
  );
}

/** Projects and accounts made for a demonstration carry the beginning of their app's id in their names. */
const namesReplayApp = (store: ReplayStore, text: string): boolean =>
  [...store.apps.keys()].some(
    (id) => text.includes(id) || text.includes(`replay${id.replaceAll('-', '').slice(0, 10)}`),
  );

function note(store: ReplayStore, file: string, ...words: string[]) {
  try {
    appendFileSync(join(store.dir, file), `${[new Date().toISOString(), ...words].join(' ')}\n`);
  } catch {
    // The logs only help whoever prepares a demonstration.
  }
}

/** Milliseconds to wait before a recorded answer, as `TOVA_REPLAY_SLOW` tells: `/builds=1500,/apps=200`. */
export function replayDelay(path: string, slow = process.env.TOVA_REPLAY_SLOW ?? ''): number {
  const pairs = slow.split(',').map((pair) => pair.split('='));
  const match = pairs.find(([ending]) => ending && withoutQuery(path).endsWith(ending));
  return Number(match?.[1]) || 0;
}

/** The recorded answer to a request, or the refusal to let it reach the cloud. */
export async function recordedAnswer(
  store: ReplayStore | null,
  path: string,
  init: { method?: string; body?: string },
): Promise<{ body: unknown } | undefined> {
  const answer = replayAnswer(store, path, init.method, init.body);
  switch (answer?.kind) {
    case 'get':
      await sleep(replayDelay(path));
      return answer;
    case 'error':
      throw new CloudError(answer);
    case 'blocked':
      throw new CloudError({ status: 409, message: '预演模式：不会真的提交(这是真实项目的只读样本)' });
    case 'miss':
      throw new CloudError({ status: 404, message: `预演样本里没有 ${withoutQuery(path)}` });
    default:
      return undefined;
  }
}
