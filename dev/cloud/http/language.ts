import { detectLocale } from '../../../shared/messages/languages.ts';

/** What the stand-ins speak. Whoever reads Tova in another language reads them in English. */
export const spoken = ['zh', 'en', 'id'] as const;
export type Spoken = (typeof spoken)[number];

export const asSpoken = (language: unknown): Spoken | undefined => spoken.find((one) => one === language);

/** From the header of a request. */
export const acceptedLanguage = (accepted = ''): Spoken =>
  asSpoken(detectLocale(accepted.split(',').map((tag) => tag.trim()))) ?? 'en';
