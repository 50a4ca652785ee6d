/** The interface languages, in the order in which menus show them. */
export const locales = ['zh', 'en', 'id'] as const;
export type Locale = (typeof locales)[number];

/** What a person can choose: a language, or whatever the system speaks. */
export type LocalePreference = Locale | 'system';

export const localeNames: Record<Locale, string> = { zh: '中文', en: 'English', id: 'Bahasa Indonesia' };
export const localeTags: Record<Locale, string> = { zh: 'zh-CN', en: 'en', id: 'id-ID' };

export const isLocale = (value: unknown): value is Locale => locales.includes(value as Locale);

/** The first language of the list that the interface speaks, else English. */
export function detectLocale(tags: readonly string[]): Locale {
  for (const tag of tags) {
    const [code] = tag.toLowerCase().split('-');
    // The old code of Indonesian, which some systems still report.
    const language = code === 'in' ? 'id' : code;
    if (isLocale(language)) return language;
  }
  return 'en';
}

/** A forced language wins over the person's choice, and that over the system's languages. */
export function chooseLocale(forced: unknown, preference: unknown, system: readonly string[]): Locale {
  if (isLocale(forced)) return forced;
  return isLocale(preference) ? preference : detectLocale(system);
}
