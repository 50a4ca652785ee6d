import { beforeEach, expect, test, vi } from 'vitest';
import { sampleBoard, sampleSubmission, sampleWorkflow } from '../../gallery/board/records.ts';
import { pushListingBeforeSubmit } from '../google-play/listing-push.ts';
import { extrasCache } from './extras-cache.ts';
import { refreshExtras, refreshSubs } from './use-publish-extras.ts';

const answers = vi.hoisted(() => new Map<string, (...sent: unknown[]) => unknown>());
vi.mock('../../ui/bridge.ts', () => {
  const call =
    (name: string) =>
    async (...sent: unknown[]) =>
      (answers.get(name) ?? (() => Promise.reject(new Error('offline'))))(...sent);
  return { velmora: new Proxy({}, { get: (_, name) => call(String(name)) }) };
});

const storage = new Map<string, string>();
vi.stubGlobal('localStorage', {
  getItem: (key: string) => storage.get(key) ?? null,
  setItem: storage.set.bind(storage),
});
const board = sampleBoard('ios', { status: 'ready' });
const uploaded = [sampleSubmission({ platform: 'ios', track: 'testflight' })];

beforeEach(() => {
  answers.clear();
  answers
    .set('submitList', () => uploaded)
    .set('tfTesters', () => ({ testers: [{ state: 'invited' }, { state: 'installed' }] }));
});

test('each answer may fail alone, and without the cloud the last record stays', async () => {
  await refreshExtras('alone', true, board);
  const known = extrasCache.get('alone');
  expect(known?.value).toMatchObject({
    subs: uploaded,
    testers: 2,
    invited: 1,
    release: undefined,
    loaded: true,
  });
  answers.clear();
  await refreshExtras('alone', true, board);
  expect(extrasCache.get('alone')).toBe(known);
});

test('a load that was overtaken is dropped', async () => {
  const slow = Promise.withResolvers();
  answers.set('submitList', () => slow.promise);
  const first = refreshExtras('twice', true, board);
  answers.set('submitList', () => uploaded);
  await refreshExtras('twice', true, board);
  slow.resolve([]);
  await first;
  expect(extrasCache.get('twice')?.value.subs).toEqual(uploaded);
});

test('the reviewer’s password is not stored, and the stored copy is neither fresh nor saved back', async () => {
  const release = sampleWorkflow({ listingPush: { pending: false, ok: true, stale: true } });
  release.draft.content.reviewLogin = { username: 'reviewer', password: 'hunter22' };
  const save = vi.fn(() => ({ revision: 2, listingPush: { ok: true, at: 'now' } }));
  answers.set('releaseWorkflow', () => release).set('saveReleaseDraft', save);
  await refreshExtras('first', true, board);
  const stored = storage.get('tova.pubExtras.first') ?? '';
  expect(stored).toContain('"reviewer"');
  expect(stored).not.toContain('hunter22');

  storage.set('tova.pubExtras.restarted', stored);
  await refreshSubs('restarted');
  expect(extrasCache.get('restarted')?.loadedAt).toBeUndefined();
  await pushListingBeforeSubmit('restarted');
  expect(save).toHaveBeenCalledWith('restarted', release.draft, 1);
});
