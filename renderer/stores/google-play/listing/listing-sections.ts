import type { ReleaseContent, ReleaseDraft } from '../../../../shared/records/publishing/release-workflow.ts';
import { isHealthCategory } from '../../../../shared/records/publishing/store-choices.ts';
import { lacksReviewLogin } from '../../../../shared/release/review-login.ts';
import { leastScreenshots } from '../../listing/screenshots/capture-shots.ts';
import { listingBlockers } from '../rules/next-hint.ts';

const listingSections = ['text', 'images', 'contact', 'content'] as const;
export type ListingSection = (typeof listingSections)[number];

export const contentQuestions = [
  'ads',
  'dataCollection',
  'audience',
  'login',
  'news',
  'userInteraction',
] as const;
export type ContentQuestion = (typeof contentQuestions)[number];

export const isUnanswered = (content: ReleaseContent, question: ContentQuestion): boolean =>
  (content[question] ?? 'unknown') === 'unknown';

export const lacksHealthFeatures = (draft: ReleaseDraft): boolean =>
  isHealthCategory(draft.listing.category) && !draft.content.healthFeatures?.length;

const filled = (...texts: (string | undefined)[]) => texts.every((text) => text?.trim());

function listingSectionsDone(draft: ReleaseDraft): Record<ListingSection, boolean> {
  const { listing, content } = draft;
  return {
    text:
      filled(listing.title, listing.shortDescription, listing.description, listing.category) &&
      !lacksHealthFeatures(draft),
    images: listing.screenshots.length >= leastScreenshots && filled(listing.featureGraphic),
    contact: filled(listing.privacyUrl, listing.supportEmail),
    content:
      !contentQuestions.some((question) => isUnanswered(content, question)) &&
      (content.dataCollection !== 'yes' || filled(content.dataDetails)) &&
      !lacksReviewLogin(content) &&
      !content.assumed?.length,
  };
}

/** Every other field belongs to `content`. */
const sectionOfField: Partial<Record<string, ListingSection>> = {
  title: 'text',
  shortDescription: 'text',
  description: 'text',
  category: 'text',
  healthFeatures: 'text',
  screenshots: 'images',
  featureGraphic: 'images',
  privacyUrl: 'contact',
  supportEmail: 'contact',
};

/** The cloud judges the saved draft; while something is unsaved, only the window knows what is done. */
export function listingStanding(draft: ReleaseDraft, blockers: readonly string[], dirty: boolean) {
  const done = listingSectionsDone(draft);
  const reported = listingBlockers(blockers);
  const lacking = [...new Set([...reported, ...(draft.listing.featureGraphic ? [] : ['featureGraphic'])])];
  const listingMissing = listingSections
    .map((section) => ({
      section,
      fields: lacking.filter((field) => (sectionOfField[field] ?? 'content') === section),
    }))
    .filter(({ section, fields }) => fields.length && !(dirty && done[section]));
  return {
    done,
    listingMissing,
    listingComplete: dirty ? Object.values(done).every(Boolean) : !reported.length,
  };
}

export type ListingStanding = ReturnType<typeof listingStanding>;

export const isUploaded = (entry: string): boolean => entry.startsWith('asset:');

/** Uploaded pictures stay first; the typed addresses replace the others. */
export const withAddresses = (screenshots: readonly string[], typed: string): string[] => [
  ...screenshots.filter(isUploaded),
  ...typed
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean),
];
