import { isUtf8 } from 'node:buffer';
import { readFile, stat, writeFile } from 'node:fs/promises';
import { extname } from 'node:path';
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
    __APP_NAME__: name,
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
    const filled = fillPlaceholders(text, words, extname(abs).toLowerCase());
    if (filled !== text) await writeFile(abs, filled);
  }
}

/** In one pass, so that a name which looks like another placeholder stays a name. */
function fillPlaceholders(text: string, words: Readonly<Record<string, string>>, extension: string): string {
  return text.replace(/__[A-Z]+(?:_[A-Z]+)*__/g, (word, at: number) => {
    const value = Object.hasOwn(words, word) ? words[word] : undefined;
    if (value === undefined) return word;
    // Only the name is free text; the list of languages is code itself.
    return word === '__APP_NAME__'
      ? escapeFor(extension, text.slice(text.lastIndexOf('\n', at) + 1, at), value)
      : value;
  });
}

const inString = (value: string) => JSON.stringify(value).slice(1, -1);
const markup: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '{': '&#123;',
  '}': '&#125;',
};
const inMarkup = (value: string) => value.replace(/[&<>{}]/g, (sign) => markup[sign] ?? sign);
const inAttribute = (value: string) => inMarkup(value).replaceAll('"', '&quot;').replaceAll("'", '&#39;');

/** `before` is the line up to the placeholder: it tells whether that stands in a text of the code or on the page. */
function escapeFor(extension: string, before: string, value: string): string {
  if (extension === '.json') return inString(value);
  if (/^\.(html?|xml|svg)$/.test(extension)) return inAttribute(value);
  if (!/^\.[cm]?[jt]sx?$/.test(extension)) return value;
  const quote = openQuote(before);
  if (!quote) return inMarkup(value);
  if (/x$/.test(extension) && /[\w-]=["'][^"']*$/.test(before)) return inAttribute(value);
  if (quote === '"') return inString(value);
  return inString(value).replaceAll('\\"', '"').replaceAll(quote, `\\${quote}`).replaceAll('${', '\\${');
}

/** The quote that a line has opened and not closed. */
function openQuote(line: string): string | undefined {
  let open: string | undefined;
  for (const [sign] of line.matchAll(/\\.|["'`]/g)) {
    if (sign.length > 1) continue;
    if (!open) open = sign;
    else if (open === sign) open = undefined;
  }
  return open;
}
