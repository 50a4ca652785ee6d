import { beforeEach, expect, test, vi } from 'vitest';
import type { BoardReport } from '../../../../shared/records/publishing/publish-board.ts';
import { boardCache } from '../../../release/caches/board-cache.ts';
import { accountKey } from '../../../release/caches/project-cache.ts';
import { boardActions, isSigningDue } from './board-actions.ts';
import { changeWork, forgetOutcomes, workOf } from './board-work.ts';
import { fixProblem } from './fix-problem.ts';
import { lookAtBoard } from './look-at-board.ts';
import { lastReadOf, readBoard, reloadBoard } from './read-board.ts';
import { handleRemoteBuild } from './run-work.ts';

const velmora = vi.hoisted(() => ({
  publishBoard: vi.fn(),
  publishBuild: vi.fn(),
  publishSync: vi.fn(),
  publishSetToken: vi.fn(async () => {}),
  publishFix: vi.fn(async () => ({ branch: 'fix/icon', prompt: 'Mend it', head: 'old' })),
  publishFixDone: vi.fn(async () => ({ branch: 'fix/icon', outcome: 'nochange' })),
  publishCheck: vi.fn(async (): Promise<unknown> => undefined),
  publishFixGuard: vi.fn(async () => ({ violations: [] })),
  publishFixVerify: vi.fn(async () => null),
  publishTurnUndoable: vi.fn(async () => []),
  chatHistory: vi.fn(),
}));
vi.mock('../../../ui/bridge.ts', () => ({ velmora }));

const boardOf = (more: Partial<BoardReport> = {}) => ({ source: {}, rows: [], ...more });
const commit = (sha: string) => ({ sha, message: '', author: '', at: '' });
const told = (message: string) => Object.assign(new Error(message), { forUser: true });

let id = '';
beforeEach(({ task }) => {
  id = task.id;
  velmora.publishBoard.mockReset().mockResolvedValue(boardOf());
});

test('pollers share one read, which counts no more once something has changed', async () => {
  const slow = Promise.withResolvers();
  velmora.publishBoard.mockReturnValueOnce(slow.promise).mockResolvedValueOnce(boardOf({ newCommits: 2 }));
  const polls = [readBoard(id), readBoard(id)];
  await reloadBoard(id);
  slow.resolve(boardOf({ newCommits: 1 }));
  await Promise.all(polls);
  expect(velmora.publishBoard).toHaveBeenCalledTimes(2);
  expect(boardCache.get(id)?.value.newCommits).toBe(2);
});

test('an answer without the cloud leaves the last board in place', async () => {
  await reloadBoard(id);
  velmora.publishBoard.mockResolvedValue(boardOf({ buildsUnavailable: true }));
  await reloadBoard(id);
  expect(boardCache.get(id)?.value).toEqual(boardOf());
});

test('a board belongs to the account that asked for it', async () => {
  const stored = new Map([[accountKey, 'nina']]);
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => stored.set(key, text),
    removeItem: (key: string) => stored.delete(key),
  });
  const slow = Promise.withResolvers();
  velmora.publishBoard.mockReturnValueOnce(slow.promise).mockResolvedValue(boardOf({ newCommits: 1 }));
  const ninas = readBoard(id);
  stored.set(accountKey, 'omar');
  const omars = readBoard(id);
  slow.resolve(boardOf({ newCommits: 7 }));
  await Promise.all([ninas, omars]);
  expect(boardCache.get(id)?.value.newCommits).toBe(1);
  stored.set(accountKey, 'nina');
  expect(boardCache.get(id)?.value.newCommits).toBe(7);
  vi.unstubAllGlobals();
});

test('signing is asked for until an Android build begins, whoever begins it', async () => {
  const withBuild = (buildId: string) =>
    boardOf({ rows: [{ target: 'android', status: 'building', build: { id: buildId } }] } as object);
  velmora.publishBoard.mockResolvedValue(withBuild('old'));
  velmora.publishBuild.mockResolvedValueOnce({ ok: false, code: 'android_keystore_missing', message: '' });
  await reloadBoard(id);
  await boardActions(id).build('android');
  const isDue = async () => isSigningDue(await reloadBoard(id), workOf(id));
  expect(await isDue()).toBe(true);
  velmora.publishBoard.mockResolvedValue(withBuild('new'));
  expect(await isDue()).toBe(false);
});

test('new commits that can’t be fetched have one checkup, not one at each look', async () => {
  velmora.publishCheck.mockClear();
  for (const sha of ['a', 'a', 'b']) {
    velmora.publishBoard.mockResolvedValue(boardOf({ newCommits: 1, latest: commit(sha) }));
    await lookAtBoard(id);
  }
  expect(velmora.publishCheck).toHaveBeenCalledTimes(2);
});

test('a read that failed is told until one works', async () => {
  velmora.publishBoard.mockRejectedValueOnce(told('No app.json.'));
  await boardActions(id).load();
  expect(lastReadOf(id)?.failure).toBe('No app.json.');
  await readBoard(id);
  expect([lastReadOf(id)?.failure, workOf(id).err]).toEqual([undefined, undefined]);
});

test('a build that ends takes only itself out of the work in flight', async () => {
  const own = Promise.withResolvers();
  velmora.publishBuild.mockReturnValueOnce(own.promise);
  const building = boardActions(id).build('ios');
  await handleRemoteBuild({ projectId: id, target: 'android', phase: 'start' });
  await handleRemoteBuild({ projectId: id, target: 'ios', phase: 'end', ok: true });
  expect(workOf(id).running).toHaveLength(2);
  own.reject(told('No machine.'));
  await building;
  expect(workOf(id)).toMatchObject({ err: 'No machine.', running: [{ busyTarget: 'android' }] });
  await handleRemoteBuild({ projectId: id, target: 'android', phase: 'end', ok: true });
  expect(workOf(id).running).toEqual([]);
});

test('a build refused for a finding of the checkup names it, wherever it was asked for', async () => {
  const finding = 'ios.bundleId';
  const refusal = { ok: false, code: 'check_failed', message: 'Another name.', finding };
  velmora.publishBuild.mockResolvedValueOnce(refusal).mockRejectedValueOnce(told('No machine.'));
  const known = { err: 'Another name.', finding };
  await boardActions(id).build('ios');
  expect(workOf(id)).toMatchObject(known);
  await boardActions(id).build('ios');
  expect(workOf(id)).toMatchObject({ err: 'No machine.', finding: undefined });
  const ended = { projectId: id, target: 'ios', phase: 'end', ok: false, error: 'Another name.' } as const;
  await handleRemoteBuild({ ...ended, finding });
  expect(workOf(id)).toMatchObject(known);
});

test('what a build was refused for is told until a checkup finds it no more', async () => {
  const finding = 'ios.bundleId';
  const checkup = (status: string) => ({ at: status, items: [{ id: finding, status }] });
  velmora.publishCheck.mockResolvedValueOnce(checkup('fail')).mockResolvedValueOnce(checkup('pass'));
  changeWork(id, { err: 'Another name.', finding });
  await lookAtBoard(id);
  expect(workOf(id)).toMatchObject({ err: 'Another name.', finding });
  await lookAtBoard(id);
  expect(workOf(id)).toMatchObject({ err: undefined, finding: undefined });
});

test('a build that is asked for twice is started once', async () => {
  velmora.publishBuild.mockClear().mockResolvedValueOnce({ ok: true });
  await Promise.all([boardActions(id).build('ios'), boardActions(id).build('ios')]);
  expect(velmora.publishBuild).toHaveBeenCalledOnce();
});

test('a fix outlives a look at the preview, and can still be undone then', () => {
  const tovaFix = { title: 'Icon', req: { id: 'ios.icon1024', title: 'Icon', detail: '' }, changed: true };
  changeWork(id, { tovaFix, err: 'No machine.' });
  forgetOutcomes(id);
  expect(workOf(id)).toEqual({ running: [], tovaFix });
});

test('a build that lacked a token is repeated with it', async () => {
  velmora.publishBuild
    .mockResolvedValueOnce({ ok: false, code: 'sync_failed', message: 'Refused', needToken: true })
    .mockResolvedValueOnce({ ok: true, pulled: 3 });
  const actions = boardActions(id);
  expect(await actions.build('android')).toBe(false);
  await actions.retryWithToken('new');
  expect(velmora.publishSetToken).toHaveBeenCalledWith(id, 'new');
  expect(workOf(id)).toMatchObject({ pulled: 3, syncFail: undefined });
});

test('a website goes live once its repository could be pulled', async () => {
  velmora.publishSync
    .mockResolvedValueOnce({ status: 'failed', error: 'No network.' })
    .mockResolvedValueOnce({ status: 'up-to-date' });
  const start = vi.fn();
  await boardActions(id).goLive(start);
  expect(start).not.toHaveBeenCalled();
  await workOf(id).syncFail?.retry();
  expect(start).toHaveBeenCalledOnce();
});

test('a fix that could not be sent is an error, and its branch is left', async () => {
  const item = { id: 'ios.icon', title: 'Icon', detail: '' };
  await fixProblem(id, () => Promise.reject(told('No model.')), item);
  expect(workOf(id)).toMatchObject({ err: 'No model.', fixed: undefined, running: [] });
  expect(velmora.publishFixDone).toHaveBeenCalledOnce();
});

test('a build that follows a fix begins before the board is free for the next one', async () => {
  velmora.publishFix.mockResolvedValueOnce({ branch: '', prompt: 'Mend it', head: 'old' });
  velmora.publishBuild.mockReset().mockReturnValueOnce(new Promise(() => {}));
  velmora.chatHistory
    .mockResolvedValueOnce({ messages: [] })
    .mockResolvedValueOnce({ messages: [{ role: 'assistant', id: 'reply', sha: 'new' }] });
  const item = { id: 'build-ios', title: 'iPhone build failed', detail: '' };
  expect(await fixProblem(id, async () => {}, item, 'ios')).toMatchObject({ turnSha: 'new' });
  expect(workOf(id).running).toEqual([{ busy: 'build', busyTarget: 'ios' }]);
  expect(velmora.publishBuild).toHaveBeenCalledOnce();
});

test('the decision about a fix stays open when the next one could not be sent', async () => {
  const item = { id: 'ios.tablet', title: 'iPad', detail: '' };
  const tovaFix = { title: 'Build', req: { ...item, id: 'build-ios' }, changed: true };
  changeWork(id, { tovaFix });
  velmora.publishFix.mockResolvedValueOnce({ branch: '', prompt: 'Mend it', head: 'old' });
  await fixProblem(id, () => Promise.reject(told('No model.')), item);
  expect(workOf(id)).toMatchObject({ err: 'No model.', tovaFix });
});
