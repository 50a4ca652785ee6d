import { beforeEach, expect, test, vi } from 'vitest';
import type { ReleaseDraft } from '../../../../shared/records/publishing/release-workflow.ts';
import { makeStore, patch } from '../../../ui/store.ts';
import { askReleaseChoice, openChoice } from '../../listing/choices/release-choice.ts';
import { closedWizard, type WizardState } from '../state/wizard-state.ts';
import { freshWorkflow } from '../state/workflow.fixture.ts';
import { autoFillListing } from './autofill/auto-fill-listing.ts';
import { clearedDraft } from './autofill/drafted-content.ts';
import { listingStanding, withAddresses } from './listing-sections.ts';
import { listingViewOf } from './listing-view.ts';
import { type ListingWizard, listingWork } from './listing-work.ts';

const velmora = vi.hoisted((): Record<string, unknown> => ({}));
vi.mock('../../../ui/bridge.ts', () => ({ velmora }));

const copy = {
  title: 'Fern',
  shortDescription: 'Short',
  description: 'Long',
  category: 'TOOLS',
  questions: ['Free?'],
};
const empty = clearedDraft(freshWorkflow().draft, false);

beforeEach(() => {
  Object.assign(velmora, {
    forcedLocale: 'en',
    suggestReleaseListing: vi.fn(async () => copy),
    authState: async () => ({ user: { email: 'ida@example.com' } }),
    publishReleasePrivacy: async () => ({ privacyUrl: 'https://example.com/privacy' }),
    onReleaseShotsProgress: () => () => {},
    captureReleaseShots: async () => ({ shots: [{ dataUrl: 'a' }, { dataUrl: 'b' }], skipped: 0 }),
    renderReleaseFeatureGraphic: async () => ({ dataUrl: 'wide' }),
    releaseIcon: async () => ({ dataUrl: 'icon' }),
    releaseFeatures: async () => ({ analytics: true }),
  });
});

function wizardWith(listing: Partial<ReleaseDraft['listing']> = {}) {
  const draft = { ...empty, listing: { ...empty.listing, ...listing } };
  const store = makeStore<WizardState>({ ...closedWizard, draft });
  const now = () => store.get().draft ?? draft;
  const saved: ReleaseDraft[] = [];
  const wizard: ListingWizard = {
    project: { id: 'fern', name: 'Fern' },
    store,
    draft,
    set: (fields) => patch(store, fields),
    editDraft: (update) => patch(store, { draft: update(now()) }),
    editWorkflow: () => {},
    loadWorkflow: async () => {},
    uploadReleaseImage: async (url) => ({ ref: `asset:${url}`, url }),
    saveDraft: async () => ({ draft: now(), revision: saved.push(now()) }),
  };
  const ended = (status: string) =>
    listingViewOf('fern')
      .get()
      .steps.filter((step) => step.status === status)
      .map(({ key }) => key);
  return { wizard, saved, ended };
}

test('one run fills an empty listing with one question to the model, and a second only saves', async () => {
  const { wizard, saved, ended } = wizardWith();
  await autoFillListing(wizard);
  expect(listingStanding(saved[0] ?? empty, [], true)).toMatchObject({
    listingMissing: [],
    done: { text: true, images: true, contact: true, content: false },
  });
  expect(saved[0]?.content).toMatchObject({ dataCollection: 'yes', login: 'no', assumed: ['audience'] });
  expect(listingViewOf('fern').get().questions).toEqual(['Free?']);
  await autoFillListing(wizard);
  expect(ended('done')).toEqual(['save']);
  expect(velmora.suggestReleaseListing).toHaveBeenCalledOnce();
});

test('words that fit stay, also those typed while the model writes', async () => {
  const { wizard, saved } = wizardWith({ title: '蕨类', shortDescription: 'Mine' });
  velmora.suggestReleaseListing = async () => {
    listingWork(wizard).editListing({ description: 'Typed meanwhile', category: 'EDUCATION' });
    return copy;
  };
  await autoFillListing(wizard);
  expect(saved[0]?.listing).toMatchObject({
    title: 'Fern',
    shortDescription: 'Mine',
    description: 'Typed meanwhile',
    category: 'EDUCATION',
  });
});

test('what only the person can do is no failure, and a failure stops no other step', async () => {
  const { wizard, saved, ended } = wizardWith();
  velmora.suggestReleaseListing = async () => ({ ...copy, category: undefined });
  velmora.captureReleaseShots = async () => ({ shots: [], skipped: 0, nativeOnly: true });
  velmora.releaseFeatures = async () => ({ auth: true });
  velmora.createReviewLogin = () => Promise.reject(new Error('No backend'));
  const running = autoFillListing(wizard);
  const question = await vi.waitUntil(() => openChoice.get());
  expect(question.field).toBe('category');
  question.resolve(null);
  await running;
  expect([ended('todo'), ended('fail')]).toEqual([['category', 'shots'], ['reviewLogin']]);
  expect(saved[0]?.listing.icon).toBe('asset:icon');
  expect(wizard.store.get().autoFilling).toBe(false);
});

test('a late answer leaves the question that has taken its place', async () => {
  const first = askReleaseChoice('fern', 'category', 'Skipped');
  const late = openChoice.get();
  const second = askReleaseChoice('fern', 'health', 'Skipped');
  late?.resolve(['TOOLS']);
  await expect(first).rejects.toThrow('Skipped');
  openChoice.get()?.resolve(['sleep']);
  expect(await second).toEqual(['sleep']);
});

test('screenshots end at eight, and typed addresses never replace uploaded ones', async () => {
  const { wizard } = wizardWith({ screenshots: [...'1234567'] });
  expect(await listingWork(wizard).addScreenshots([...'abcd'])).toBe(1);
  expect(withAddresses(['https://old', 'asset:1'], ' https://new\n\n')).toEqual(['asset:1', 'https://new']);
});

test('the missing list names a field once, none of other steps, and none that was typed since', () => {
  const draft = { ...empty, listing: { ...empty.listing, privacyUrl: 'https://p', supportEmail: 'a@b.c' } };
  const missing = (dirty: boolean) =>
    listingStanding(draft, ['testers', 'privacyUrl', 'featureGraphic', 'ads'], dirty).listingMissing.flatMap(
      ({ fields }) => fields,
    );
  expect(missing(false)).toEqual(['featureGraphic', 'privacyUrl', 'ads']);
  expect(missing(true)).toEqual(['featureGraphic', 'ads']);
});
