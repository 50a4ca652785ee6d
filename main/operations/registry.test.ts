import { expect, test, vi } from 'vitest';
import { app } from '../../shared/bridge/areas/app.ts';
import { chat } from '../../shared/bridge/areas/chat.ts';
import { projects } from '../../shared/bridge/areas/projects.ts';
import { ipcChannels } from '../../shared/bridge/channels.ts';
import { AppError, inPlainWords } from './errors.ts';
import { OperationRegistry } from './registry.ts';
import { trackedEvent } from './tracked.ts';

const page = { closed: false, push: () => {} };

function makeRegistry() {
  let time = 0;
  const observer = {
    track: vi.fn(),
    worthReporting: (error: unknown) => !(error instanceof AppError),
    report: vi.fn(),
  };
  const registry = new OperationRegistry(observer, () => {
    time += 5;
    return time;
  });
  return { registry, observer };
}

test('a call reaches its handler in the contract’s form and is counted', async () => {
  const { registry, observer } = makeRegistry();
  const heard = vi.fn();
  registry.registerHandler(chat.chatAbort, heard);
  registry.registerHandler(projects.deleteProject, heard);
  await registry.answer('chatAbort', ['p1'], page);
  await registry.answer('deleteProject', ['p1', true], page);
  expect(heard.mock.calls).toEqual([
    [page, 'p1'],
    [page, 'p1', true],
  ]);
  expect(observer.track.mock.calls).toEqual([['chat.abort', { ok: true, ms: 5 }]]);
});

test('a failure crosses with its channel and mark, and only the unexpected is reported', async () => {
  const { registry, observer } = makeRegistry();
  registry.registerHandler(chat.chatClear, () => {
    throw new AppError('err.projectNotFound');
  });
  registry.registerHandler(chat.chatAbort, () => {
    throw new Error('disk full');
  });
  await expect(registry.answer('chatClear', ['p1'], page)).rejects.toMatchObject({
    message: expect.stringMatching(/^Error invoking remote method 'chat:clear': ./),
    forUser: true,
  });
  const broken = await registry.answer('chatAbort', ['p1'], page).catch((error: unknown) => error);
  expect(broken).toMatchObject({ message: "Error invoking remote method 'chat:abort': disk full" });
  expect(broken).not.toHaveProperty('forUser', true);
  expect(observer.report.mock.calls).toEqual([[new Error('disk full'), { channel: 'chat:abort' }]]);
});

test.each([
  ['err.fileInUse', "EBUSY: resource busy or locked, open '/shop/prices.csv'"],
  ['err.fileClosed', "EACCES: permission denied, rename '/shop/new.tmp' -> '/shop/prices.csv'"],
  ['err.fileInUse', "failed open - '/shop/prices.csv' is locked: 另一个程序正在使用此文件。; class=Os (2)"],
])('a file that the system refuses is named: %s for %s', (code, message) => {
  const named = expect.stringContaining('/shop/prices.csv');
  expect(inPlainWords(new Error(message))).toMatchObject({ code, message: named });
});

test('somebody waits until the answer or the failure is there', async () => {
  const { registry } = makeRegistry();
  const refusal = Promise.withResolvers<void>();
  registry.registerHandler(chat.chatAbort, () => refusal.promise);
  const answer = registry.answer('chatAbort', ['p1'], page);
  expect(registry.working).toBe(true);
  refusal.reject(new AppError('err.projectNotFound'));
  await expect(answer).rejects.toThrow();
  expect(registry.working).toBe(false);
});

test('calls from within pass a closed page and leave no trace', async () => {
  const { registry, observer } = makeRegistry();
  registry.registerHandler(chat.chatAbort, (sender) => {
    if (!sender.closed) throw new Error('a page?');
  });
  registry.registerDirect(app.updateCheck, vi.fn());
  await registry.invokeHandler('chat:abort', 'p1');
  expect(observer.track).not.toHaveBeenCalled();
  await expect(registry.invokeHandler('update:check')).rejects.toThrow('update:check');
  await expect(registry.answer('chatPage', ['p1'], page)).rejects.toMatchObject({
    message: expect.stringContaining('has no handler'),
  });
  await expect(registry.answer('toString', [], page)).rejects.toThrow('toString');
});

test.each([
  [ipcChannels.chatSend, [{ text: 'twelve chars', images: [1, 2] }], { len: 12, images: 2 }],
  [ipcChannels.chatSend, [{}], { len: 0, images: 0 }],
  [ipcChannels.profileUpdate, [{ avatar: null }], { nickname: false, avatar: 'remove' }],
  [ipcChannels.profileUpdate, [{ nickname: '' }], { nickname: true, avatar: 'keep' }],
  [ipcChannels.projectFilePreview, [{ path: 'docs/Report.PDF' }], { ext: 'pdf' }],
  [ipcChannels.projectFilePreview, [{ path: 'Makefile' }], { ext: '' }],
  [ipcChannels.projectImport, [{ source: { type: 'git' } }], { source: 'import_git', mode: 'web' }],
  [ipcChannels.authLogin, [undefined], { provider: 'email' }],
])('%s tells %o as counts only', (channel, args, props) => {
  expect(trackedEvent(channel, args)?.props).toEqual(props);
});
