import { isLocale } from '../../../shared/messages/languages.ts';
import type { ArchiveEntry } from '../../archive/tar-gz.ts';
import { defaultOf, type ProductLanguages } from '../../projects/templates/defaults.ts';

/** Where the templates keep their languages. */
const places = ['src/i18n/config.ts', 'lib/i18n.tsx'];

export function detectTemplateLanguages(entries: readonly ArchiveEntry[]): ProductLanguages | undefined {
  const text = new TextDecoder().decode(entries.find(({ path }) => places.includes(path))?.content);
  const list = /LANGUAGES\s*=\s*\[([^\]]*)\]/.exec(text)?.[1] ?? '';
  const languages = [...new Set(list.match(/(?<=["'])[\w-]+(?=["'])/g))].filter(isLocale);
  if (languages.length === 0) return undefined;
  const wish = /DEFAULT_LANGUAGE\s*(?::[^=\n]+)?=\s*["']([\w-]+)["']/.exec(text)?.[1];
  return { languages, defaultLanguage: defaultOf(languages, isLocale(wish) ? wish : undefined) };
}
