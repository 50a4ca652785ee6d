import { type Locale, localeNames } from '../../shared/messages/languages.ts';
import type { ProjectRecord } from '../../shared/records/project.ts';

/** The languages that a product speaks, in their order, and the one it begins with. */
export interface LanguageChoice {
  chosen: readonly Locale[];
  first: Locale;
}

function choiceOf(chosen: readonly Locale[], wanted: Locale | undefined): LanguageChoice | undefined {
  const first = chosen.find((language) => language === wanted) ?? chosen[0];
  return first && { chosen, first };
}

export const storedChoice = (project: Pick<ProjectRecord, 'languages' | 'defaultLanguage'>): LanguageChoice =>
  choiceOf(project.languages ?? [], project.defaultLanguage) ?? { chosen: ['zh'], first: 'zh' };

/** The last language can't be taken away. */
export function toggleLanguage(now: LanguageChoice, language: Locale): LanguageChoice {
  const others = now.chosen.filter((other) => other !== language);
  return choiceOf(others.length < now.chosen.length ? others : [...others, language], now.first) ?? now;
}

export const choiceKey = ({ chosen, first }: LanguageChoice): string => `${chosen.join()}:${first}`;

export const languageNames = (languages: readonly Locale[]): string =>
  languages.map((language) => localeNames[language]).join(' / ');
