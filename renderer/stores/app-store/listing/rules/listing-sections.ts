import { privacyDataTypeGroups } from '../../../../../shared/records/publishing/store-choices.ts';
import type { AppInfoForm } from './app-info.ts';

/** Those that Tova can fill, in that order. */
export const listingSections = ['text', 'shots', 'privacy', 'info'] as const;
export type ListingSection = (typeof listingSections)[number];
export type FormSection = 'text' | 'info' | 'whatsNew' | 'regions';
export type Section = ListingSection | FormSection;

const sectionBlockerFields: Record<Section, readonly string[]> = {
  whatsNew: ['whatsNew'],
  text: ['title', 'description', 'keywords'],
  shots: ['iosScreenshots'],
  privacy: ['privacyUrl', 'dataCollection'],
  info: ['category', 'supportEmail', 'ads', 'login', 'userInteraction', 'reviewLogin', 'assumed', 'contact'],
  regions: [],
};

const knownBlockerFields = new Set([...Object.values(sectionBlockerFields).flat(), 'appPrivacy']);

/** A blocker that this version doesn't know is told with the app's information. */
export const blockersOfSection = (section: Section, blockers: readonly string[]): string[] =>
  blockers.filter((field) =>
    knownBlockerFields.has(field) ? sectionBlockerFields[section].includes(field) : section === 'info',
  );

export const audienceChoices = ['adults', 'mixed', 'children'] as const;

export const isAppInfoComplete = ({
  category,
  email,
  ads,
  userInteraction,
  news,
  audience,
}: AppInfoForm): boolean =>
  Boolean(category && email.trim()) &&
  [ads, userInteraction, news, audience].every((answer) => answer && answer !== 'unknown');

export const privacyGroupOfType: Partial<Record<string, string>> = Object.fromEntries(
  Object.entries(privacyDataTypeGroups).flatMap(([group, types]) => types.map((type) => [type, group])),
);
