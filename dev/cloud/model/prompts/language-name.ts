const names = new Intl.DisplayNames('en', { type: 'language' });

/** The English name of the language of a tag such as `zh-CN`; English for what is no tag. */
export function languageName(tag: unknown): string {
  const language = /^[a-z]{2,3}\b/.exec(String(tag))?.[0] ?? 'en';
  return names.of(language === 'zh' ? 'zh-Hans' : language) ?? 'English';
}
