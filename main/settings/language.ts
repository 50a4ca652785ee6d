import { join } from 'node:path';
import { StoredFile } from '../../common/files/writing/stored-file.ts';
import { asJsonObject } from '../../common/formats/json-shape.ts';
import { appMessages } from '../../shared/messages/app/app-messages.ts';
import {
  chooseLocale,
  detectLocale,
  isLocale,
  type Locale,
  type LocalePreference,
  localeTags,
} from '../../shared/messages/languages.ts';
import { type MessageKey, type MessageParams, makeTranslator } from '../../shared/messages/translate.ts';

export type AppMessageKey = MessageKey<typeof appMessages>;

interface Kept {
  pref: LocalePreference;
}

const asPreference = (value: unknown): LocalePreference => (isLocale(value) ? value : 'system');

let systemLanguages: () => readonly string[] = () => [];
let file: StoredFile<Kept> | undefined;
let preference: LocalePreference = 'system';

/** Reads the stored choice once; from then on every text follows it. */
export async function loadLanguage(userData: string, languages: () => readonly string[]): Promise<void> {
  systemLanguages = languages;
  file = new StoredFile<Kept>(join(userData, 'ui-locale.json'), {
    empty: () => ({ pref: 'system' }),
    parse: (value) => ({ pref: asPreference(asJsonObject(value).pref) }),
    compact: true,
  });
  preference = await file.read().then(
    (kept) => kept.pref,
    () => 'system',
  );
}

/** The language of the texts made now. A change of the system's language counts at once. */
export function currentLocale(): Locale {
  return chooseLocale(process.env.VELMORA_UI_LOCALE, preference, languagesOfSystem());
}

function languagesOfSystem(): readonly string[] {
  try {
    return systemLanguages();
  } catch {
    return [];
  }
}

/** What the products in the window are asked to speak: its own language first, then those of the system. */
export function productLanguages(): string[] {
  const [own, system] = [currentLocale(), languagesOfSystem()];
  return detectLocale(system) === own ? [...system] : [localeTags[own], ...system];
}

export const readLocalePref = (): LocalePreference => preference;

/** The choice counts until the application quits even when it can't be written. */
export async function saveLocalePref(value: unknown): Promise<LocalePreference> {
  preference = asPreference(value);
  await file?.write({ pref: preference }).catch((error: unknown) => {
    console.warn("[settings] The language couldn't be stored:", error);
  });
  return preference;
}

/** A text of the main process in the language of this moment. */
export const appText = (key: AppMessageKey, params?: MessageParams): string =>
  makeTranslator(appMessages, currentLocale())(key, params);
