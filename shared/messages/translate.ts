import type { Locale } from './languages.ts';

type Table = Readonly<Record<string, string>>;

/** One table per language; the Chinese one holds every key and is what a missing text falls back to. */
export interface MessageCatalogue<Key extends string = string>
  extends Readonly<Record<Exclude<Locale, 'zh'>, Table>> {
  readonly zh: Readonly<Record<Key, string>>;
}

export type MessageKey<Catalogue> = Catalogue extends MessageCatalogue<infer Key> ? Key : never;
export type MessageParams = Readonly<Record<string, string | number | boolean | null | undefined>>;

export interface Translate<Key extends string> {
  (key: Key, params?: MessageParams): string;
  /** For a key put together at run time, such as a prefix and a status. */
  built(key: string, params?: MessageParams): string;
  /** For a key that ends in a word of the cloud. A newer cloud may say one without a text, which then stands for itself. */
  word(key: Key, params?: MessageParams): string;
}

export const defineMessages = <Key extends string>(catalogue: MessageCatalogue<Key>): MessageCatalogue<Key> =>
  catalogue;

/** Fills `{name}` from the params in one pass; what they lack stays as written. */
export function formatMessage(template: string, params?: MessageParams): string {
  if (!params) return template;
  return template.replace(/\{(\w+)\}/g, (whole, name: string) => {
    const value = Object.hasOwn(params, name) ? params[name] : undefined;
    return value === undefined || value === null ? whole : String(value);
  });
}

export function makeTranslator<Key extends string>(
  catalogue: MessageCatalogue<Key>,
  locale: Locale,
): Translate<Key> {
  const reference: Table = catalogue.zh;
  const table: Table = catalogue[locale] ?? reference;
  const built = (key: string, params?: MessageParams) =>
    formatMessage(textOf(table, key) ?? textOf(reference, key) ?? key, params);
  const word = (key: Key, params?: MessageParams) =>
    Object.hasOwn(reference, key)
      ? built(key, params)
      : key.slice(key.lastIndexOf('.') + 1).replaceAll('_', ' ');
  return Object.assign((key: Key, params?: MessageParams) => built(key, params), { built, word });
}

/** For `word`, where the keys lie in a table by the words of the cloud. */
export const keyIn = <Key extends string>(keys: Readonly<Record<string, Key>>, word: string): Key =>
  Object.hasOwn(keys, word) ? (keys[word] as Key) : (word as Key);

const textOf = (table: Table, key: string) => (Object.hasOwn(table, key) ? table[key] : undefined);
