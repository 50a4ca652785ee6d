import { describe, expect, it, vi } from 'vitest';
import type { ListingCopy } from '../../../../shared/bridge/areas/release/play-store.ts';
import type {
  ReleaseContent,
  ReleaseDraft,
  ReleaseListing,
} from '../../../../shared/records/publishing/release-workflow.ts';
import { type PrivacyItem, privacyDataTypes } from '../../../../shared/records/publishing/store-choices.ts';
import { changesOf, hasUnsavedListing, makeFormEdits } from '../../../release/draft/form-edits.ts';
import { collectionOf, nextPrivacyItem, privacyProblem } from '../privacy/privacy-items.ts';
import { canSaveReviewLogin, reviewLoginFormOf, withReviewLogin } from '../review-login/review-login.ts';
import { answered, appInfoOf, withAppInfo } from './rules/app-info.ts';
import { fillPlan, sectionsLeft } from './rules/listing-progress.ts';
import { suggestedTexts, textFormOf, textsToWrite, withTexts } from './rules/listing-texts.ts';

const draftWith = (
  listing: Partial<ReleaseListing> = {},
  content: Partial<ReleaseContent> = {},
): ReleaseDraft => ({
  listing: {
    language: 'en-US',
    title: 'Tide',
    shortDescription: 'Tides',
    description: 'High and low. Every day.',
    supportEmail: '',
    privacyUrl: '',
    screenshots: [],
    ...listing,
  },
  content: {
    ads: 'no',
    dataCollection: 'no',
    login: 'unknown',
    news: 'no',
    userInteraction: 'no',
    audience: 'adults',
    dataDetails: '',
    assumed: [],
    reviewInstructions: '',
    ...content,
  },
  markets: { test: [], production: [] },
  testers: [],
  testTrack: 'closed',
  credential: 'own',
});

it.each([
  [['appPrivacy'], true, ['text', 'info'], []],
  [['whatsNew'], true, ['text', 'info'], ['whatsNew']],
  [['ads', 'fromANewerCloud'], false, ['text', 'info'], ['info']],
  [
    ['privacyUrl', 'iosScreenshots', 'whatsNew'],
    false,
    ['text', 'shots', 'privacy'],
    ['whatsNew', 'shots', 'privacy'],
  ],
])('with %j missing, plans the fill and names what is left', (blockers, rewrite, sections, left) => {
  expect(fillPlan(blockers)).toEqual({ sections, rewrite });
  expect(sectionsLeft(blockers)).toEqual(left);
});

it('takes an edit that was undone for no edit, so it overwrites nothing saved later', () => {
  expect(
    changesOf({ title: 'Tide', list: ['ID'], note: 'new' }, { title: 'Tide', list: ['ID'], note: '' }),
  ).toEqual({ note: 'new' });
});

it.each([
  ['whatsNew', true],
  ['testers', false], // it even begins with a suggestion
] as const)('words left in the form “%s” keep a submission waiting for the listing: %s', (name, waits) => {
  const stored = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    removeItem: (key: string) => stored.delete(key),
  });
  const edits = makeFormEdits<{ text: string }>({ name, texts: ['text'] });
  edits.keep('tide', { text: 'typed' });
  expect([hasUnsavedListing('tide'), hasUnsavedListing('other')]).toEqual([waits, false]);
  edits.keep('tide', {});
  expect(hasUnsavedListing('tide')).toBe(false);
  vi.unstubAllGlobals();
});

describe('texts', () => {
  it.each([
    [{ title: ' Ebb ' }, false, { title: 'Ebb', shortDescription: 'Tides' }],
    [{ title: 'Ebb' }, true, { title: 'Tide' }],
    [
      { language: 'id' },
      false,
      { description: 'High and low. Every day.', shortDescription: 'High and low.' },
    ],
  ] as const)('saves %j (known to Apple: %s)', (changes, registered, listing) => {
    expect(withTexts(draftWith(), changes, registered).listing).toMatchObject(listing);
  });

  it('fills what is blank, and rewrites all but a name that Apple knows', () => {
    const form = textFormOf(draftWith(), { subtitle: ' ', keywords: 'sea' });
    expect(textsToWrite(form, false, false)).toEqual(['subtitle']);
    expect(textsToWrite(form, true, true)).toEqual(['subtitle', 'description', 'keywords']);
    expect(textsToWrite({ ...form, title: '' }, false, true)).toEqual(['title', 'subtitle']);
  });

  it('cuts a suggestion to its limit, and blanks nothing that the model left out', () => {
    const copy: ListingCopy = {
      language: 'en-US',
      title: 'Ebb',
      shortDescription: '',
      description: 'New',
      iosSubtitle: 'x'.repeat(40),
      questions: [],
    };
    expect(suggestedTexts(['subtitle', 'keywords'], copy)).toEqual({ subtitle: 'x'.repeat(30) });
  });
});

it('confirms only the answer that was given, and leaves the others of the draft alone', () => {
  const seen = draftWith({}, { assumed: ['ads', 'news'] });
  const newer = draftWith({ category: 'TOOLS' }, { assumed: ['ads', 'news'], audience: 'mixed' });
  expect(withAppInfo(newer, answered(appInfoOf(seen), { ads: 'yes' }))).toMatchObject({
    listing: { category: 'TOOLS' },
    content: { ads: 'yes', audience: 'mixed', assumed: ['news'] },
  });
});

describe('App Privacy', () => {
  const item = (fields: Partial<PrivacyItem> = {}): PrivacyItem => ({
    category: 'NAME',
    purposes: ['ANALYTICS'],
    linked: true,
    ...fields,
  });

  it.each([
    [[item(), item({ purposes: [] })], 'dup', 'yes'],
    [[item({ purposes: [] })], 'needPurpose', 'yes'],
    [[item({ off: true })], undefined, 'no'],
  ])('judges list %#', (items, problem, collects) => {
    expect([privacyProblem(items), collectionOf(items)]).toEqual([problem, collects]);
  });

  it('offers the first kind not listed, until there is none', () => {
    expect(nextPrivacyItem([item()])?.category).toBe('EMAIL_ADDRESS');
    expect(nextPrivacyItem(privacyDataTypes.map((category) => item({ category })))).toBeUndefined();
  });
});

describe('the review login', () => {
  const reviewLogin = { username: 'review', password: 'secret', auto: true };

  it('keeps the stored account through a "no", which stays a "no"', () => {
    const draft = draftWith({}, { reviewLogin });
    expect(reviewLoginFormOf(draft).need).toBe('yes');
    const saved = withReviewLogin(draft, { need: 'no' });
    expect(saved.content).toMatchObject({ login: 'no', reviewLogin, reviewConfirmed: true });
    expect(reviewLoginFormOf(saved).need).toBe('no');
  });

  it('trims the name and takes the password as typed', () => {
    const typed = { need: 'yes', username: ' nina ', password: ' ' } as const;
    const form = { ...reviewLoginFormOf(draftWith()), ...typed };
    expect([canSaveReviewLogin(form), canSaveReviewLogin({ ...form, username: ' ' })]).toEqual([true, false]);
    expect(withReviewLogin(draftWith({}, { reviewLogin }), typed).content.reviewLogin).toEqual({
      username: 'nina',
      password: ' ',
    });
  });
});
