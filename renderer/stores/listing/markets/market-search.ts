import { flagEmoji, marketAliases, marketGroups, regionNamer } from './market-tables.ts';

/** Names, order and search of countries in one language. */
export function marketsIn(localeTag: string) {
  const [nameOf, englishName] = [regionNamer(localeTag), regionNamer('en')];
  const { compare } = new Intl.Collator(localeTag);
  const sorted = (codes: readonly string[]) => codes.toSorted((a, b) => compare(nameOf(a), nameOf(b)));
  const lower = (text: string) => text.toLocaleLowerCase(localeTag);
  const wordsOf = (code: string) =>
    lower(`${code} ${nameOf(code)} ${englishName(code)} ${marketAliases[code] ?? ''}`);
  return {
    sorted,
    label: (code: string) => `${flagEmoji(code)} ${nameOf(code)}`.trim(),
    /** Only groups in which something matches. */
    search: (text: string) =>
      marketGroups
        .map((group) => ({
          ...group,
          found: sorted(group.codes.filter((code) => wordsOf(code).includes(lower(text.trim())))),
        }))
        .filter(({ found }) => found.length),
  };
}
