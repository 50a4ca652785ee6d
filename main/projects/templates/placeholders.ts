import { isUtf8 } from 'node:buffer';
import { readFile, stat, writeFile } from 'node:fs/promises';
import { walkDir } from '../../../common/files/walk-files.ts';
import type { ProductLanguages } from './defaults.ts';

export interface TemplateValues extends ProductLanguages {
  name: string;
  slug: string;
}

/** In front of the identifiers under which the stores know an app. */
const makersPrefix = 'com.velmora';

export function bundleIdPlaceholders(slug: string) {
  const joined = (sign: string) =>
    slug
      .toLowerCase()
      .replace(/[^a-z0-9]+/g, sign)
      .replace(new RegExp(`^${sign}|${sign}$`, 'g'), '') || 'app';
  const android = joined('_');
  return {
    __ANDROID_PACKAGE__: `${makersPrefix}.${/^\d/.test(android) ? `app_${android}` : android}`,
    __IOS_BUNDLE_ID__: `${makersPrefix}.${joined('-')}`,
  };
}

function placeholderValues({
  name,
  slug,
  languages,
  defaultLanguage,
}: TemplateValues): Record<string, string> {
  return {
    // The only free text. Every template has it between double quotes.
    __APP_NAME__: JSON.stringify(name).slice(1, -1),
    __APP_SLUG__: slug,
    __APP_LANGUAGES__: JSON.stringify(languages),
    __APP_DEFAULT_LANGUAGE__: defaultLanguage,
    ...bundleIdPlaceholders(slug),
  };
}

/** Files above this size are never texts of a template. */
const largest = 200_000;

export async function replacePlaceholders(folder: string, values: TemplateValues): Promise<void> {
  const words = placeholderValues(values);
  for await (const { abs, isFile } of walkDir(folder, {
    ignoreDirs: new Set(['node_modules']),
    throwOnError: true,
  })) {
    if (!isFile || (await stat(abs)).size >= largest) continue;
    const bytes = await readFile(abs);
    if (bytes.includes(0) || !isUtf8(bytes)) continue;
    const text = bytes.toString('utf8');
    const filled = fillPlaceholders(text, words);
    if (filled !== text) await writeFile(abs, filled);
  }
}

/** In one pass, so that a name which looks like another placeholder stays a name. */
const fillPlaceholders = (text: string, words: Readonly<Record<string, string>>): string =>
  text.replace(/__[A-Z]+(?:_[A-Z]+)*__/g, (word) => words[word] ?? word);
