import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type {
  ListingSave,
  ReleaseDraft,
  ReleaseListing,
} from '../../../../shared/records/publishing/release-workflow.ts';
import { updateReleaseDraft } from '../../../release/draft/release-draft.ts';
import { pushListingBeforeSubmit } from '../../../release/google-play/listing-push.ts';
import { type AutosavedDraft, makeAutosavedDraft } from './autosaved-draft.ts';
import { freshWorkflow } from './workflow.fixture.ts';

let cloud = freshWorkflow();
let line: 'up' | 'down' | 'losesAnswers' = 'up';
let pushed: ReleaseDraft | undefined;
const stored = new Map<string, string>();
const answerMs = 400;
const listeners = new Set<(save: ListingSave) => void>();

/** As the main process tells of every save of this application. */
function tellSaved(draft: ReleaseDraft, base: number) {
  const save = { projectId: 'p', draft: { draft, revision: base + 1, base } };
  for (const heard of listeners) heard(save);
}

vi.mock('../../../ui/bridge.ts', () => ({
  velmora: {
    forcedLocale: 'en',
    releaseFeatures: async () => undefined,
    onListingSaved: (heard: (save: ListingSave) => void) => listeners.add(heard),
    async releaseWorkflow() {
      if (line === 'down') throw new Error('fetch failed');
      return structuredClone(cloud);
    },
    async saveReleaseDraft(_id: string, draft: ReleaseDraft, over: number, draftOnly = false) {
      if (line === 'down') throw new Error('fetch failed');
      if (over !== cloud.revision) throw new Error('The draft was changed elsewhere');
      cloud = { ...cloud, draft, revision: over + 1 };
      if (!draftOnly) pushed = draft;
      await new Promise((answered) => setTimeout(answered, answerMs));
      if (line === 'up') tellSaved(draft, over);
      if (line === 'losesAnswers') throw new Error('fetch failed');
      return { draft, revision: over + 1 };
    },
  },
}));

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    removeItem: (key: string) => stored.delete(key),
  });
  stored.clear();
  listeners.clear();
  cloud = freshWorkflow();
  line = 'up';
});
afterEach(async () => {
  await pass(2 * answerMs); // a save without its answer would hold up the queue
  vi.clearAllTimers();
  vi.useRealTimers();
});

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const listed = (fields: Partial<ReleaseListing>) => (draft: ReleaseDraft) => ({
  ...draft,
  listing: { ...draft.listing, ...fields },
});
const type = (autosaved: AutosavedDraft, description: string) => autosaved.editDraft(listed({ description }));
const saveElsewhere = (title: string) => {
  cloud = { ...cloud, draft: listed({ title })(cloud.draft), revision: cloud.revision + 1 };
};
async function open() {
  const autosaved = makeAutosavedDraft('p');
  await autosaved.loadWorkflow();
  return autosaved;
}

test('what is typed during a save stays and is saved next, and a poll meanwhile sees no foreign change', async () => {
  const autosaved = await open();
  type(autosaved, 'Water');
  await pass(1500 + answerMs / 2);
  type(autosaved, 'Water your plants');
  autosaved.editTesterText('ida@example.com\n');
  await autosaved.loadWorkflow();
  expect(autosaved.store.get().remote).toBeUndefined();
  await pass(answerMs);
  expect(autosaved.store.get()).toMatchObject({
    dirty: true,
    draft: { listing: { description: 'Water your plants' } },
  });
  await pass(2000);
  expect(cloud.draft.listing.description).toBe('Water your plants');
  expect(autosaved.store.get()).toMatchObject({ dirty: false, testerText: 'ida@example.com\n' });
  expect(stored.size).toBe(0);
});

test('closing during a save sends the last words right behind it', async () => {
  const autosaved = await open();
  type(autosaved, 'Water');
  await pass(1500 + answerMs / 2);
  type(autosaved, 'Water them');
  autosaved.flush();
  await pass(answerMs);
  expect(cloud.draft.listing.description).toBe('Water them');
});

test.for(['down', 'losesAnswers'] as const)('a line that is %s only delays the words', async (fault) => {
  const autosaved = await open();
  line = fault;
  type(autosaved, 'Water');
  await pass(2000);
  expect(autosaved.store.get().saveFailed).not.toBe('');
  type(autosaved, 'Water them');
  line = 'up';
  await pass(16_000);
  expect(cloud.draft.listing.description).toBe('Water them');
  expect(autosaved.store.get()).toMatchObject({ dirty: false, saveFailed: '', remote: undefined });
});

test('unsaved words outlast the application, without the reviewer’s password being stored or lost', async () => {
  type(await open(), 'Water');
  vi.clearAllTimers();
  expect([...stored.values()].join()).not.toContain('moss-17');
  vi.setSystemTime(Date.now() + 30 * 24 * 3_600_000);
  await open();
  await pass(2000);
  expect(cloud.draft).toMatchObject({
    listing: { description: 'Water' },
    content: { reviewLogin: { password: 'moss-17' } },
  });
});

test('a reviewer’s account that arrived just before the application ended keeps its password', async () => {
  cloud.draft.content.reviewLogin = null;
  const reviewLogin = { username: 'ida', password: 'moss-17' };
  line = 'losesAnswers';
  (await open()).editDraft((draft) => ({ ...draft, content: { ...draft.content, reviewLogin } }));
  await pass(2000);
  vi.clearAllTimers();
  line = 'up';
  expect((await open()).store.get()).toMatchObject({ dirty: false, draft: { content: { reviewLogin } } });
});

test.for([
  ['keepEditsAfterRemoteChange', 'Water'],
  ['reloadAfterRemoteChange', ''],
] as const)('a draft changed elsewhere is never overwritten unasked: %s', async ([choice, description]) => {
  const autosaved = await open();
  type(autosaved, 'Water');
  saveElsewhere('Moss');
  await pass(60_000);
  expect(cloud.revision).toBe(2);
  expect(autosaved.store.get()).toMatchObject({
    remote: { revision: 2 },
    draft: { listing: { description: 'Water' } },
  });
  saveElsewhere('Mosswood');
  await autosaved[choice]();
  await pass(2000);
  expect(cloud.draft.listing).toMatchObject({ title: 'Mosswood', description });
  expect(autosaved.store.get()).toMatchObject({ dirty: false, remote: undefined, draft: cloud.draft });
});

test.for([
  ['another field comes in at once', { title: 'Mosswood' }, { title: 'Mosswood', description: 'Water' }],
  ['the same field is asked about', { description: 'Moss' }, { description: 'Moss' }],
] as const)('what the agent saves beside unsaved words in %s', async ([, fields, listing]) => {
  const autosaved = await open();
  type(autosaved, 'Water');
  cloud = { ...cloud, draft: listed(fields)(cloud.draft), revision: 2 };
  tellSaved(cloud.draft, 1);
  await pass(2000);
  expect(cloud.draft.listing).toMatchObject(listing);
  expect(autosaved.store.get().remote !== undefined).toBe(!('title' in fields));
});

test('a change elsewhere is no question to somebody who has typed nothing', async () => {
  const autosaved = await open();
  autosaved.setViewer({ credential: 'own' });
  saveElsewhere('Mosswood');
  await pass(4000);
  expect(cloud.draft).toMatchObject({ credential: 'own', listing: { title: 'Mosswood' } });
  expect(autosaved.store.get()).toMatchObject({ dirty: false, remote: undefined });
});

test('the stored account stays until another one is known for certain, and then voids the testers', async () => {
  cloud.testersApplied = true;
  const autosaved = await open();
  type(autosaved, 'Water');
  await pass(2000);
  expect(cloud.draft.credential).toBe('shared');
  autosaved.setViewer({ credential: 'own' });
  const saved = autosaved.saveDraft();
  await pass(answerMs);
  expect((await saved).draft.credential).toBe('own');
  expect(autosaved.store.get().workflow?.testersApplied).toBe(false);
});

test.for(['ida@', Array.from({ length: 101 }, (_, n) => `t${n}@example.com`).join()])(
  'an unfit list of testers waits without a failure (%#)',
  async (text) => {
    const autosaved = await open();
    autosaved.editTesterText(text);
    await pass(60_000);
    expect(cloud.revision).toBe(1);
    expect(autosaved.store.get()).toMatchObject({ dirty: true, saveFailed: '', testerText: text });
    await expect(autosaved.saveDraft()).rejects.toThrow(/address/);
  },
);

test('the listing’s push before an update takes its turn behind a save', async () => {
  cloud.listingPush = { pending: false, ok: true, stale: true };
  const saves = Promise.allSettled([
    updateReleaseDraft('p', listed({ title: 'A' })),
    pushListingBeforeSubmit('p'),
  ]);
  await pass(2 * answerMs);
  await saves;
  expect(pushed?.listing.title).toBe('A');
});

test('sections that save at once keep each other’s fields', async () => {
  const edits = [
    { title: 'A' },
    { description: 'B' },
    { shortDescription: 'C' },
    { privacyUrl: 'D' },
    { whatsNew: 'E' },
  ];
  const saves = Promise.all(edits.map((fields) => updateReleaseDraft('p', listed(fields))));
  await pass(edits.length * answerMs);
  await saves;
  expect(cloud.draft.listing).toMatchObject(Object.assign({}, ...edits));
});
