import { jsonLike } from '../../common/formats/json-text.ts';
import { asObject, isJsonObject, type JsonObject } from '../../shared/as-object.ts';
import { appSettingsOf } from '../projects/records/app-json.ts';
import {
  type Edits,
  isPermissionKey,
  type Names,
  noteEdits,
  type RenameRule,
  type Rewritten,
  withCurrentName,
  withNewName,
} from './rule.ts';

export interface RewrittenAppJson extends Rewritten {
  /** The files that hold the app's texts in other languages. */
  locales: string[];
  /** The name under the icon until now. */
  current: string | null;
}

/** Beside a native iOS project `expo.name` also names that project, and stays. */
export function renameInAppJson(text: string, given: Names, hasNativeIos = false): RewrittenAppJson {
  const document: JsonObject = JSON.parse(text);
  const settings = appSettingsOf(document);
  const plist = objectAt(objectAt(settings, 'ios'), 'infoPlist');
  const current = [plist.CFBundleDisplayName, settings.name, document.displayName].find(isText) ?? null;
  const names = withCurrentName(given, current);
  const edits = noteEdits();

  if (settings === document) setName(document, 'displayName', names, edits);
  else if (!hasNativeIos) setName(settings, 'name', names, edits);
  setName(plist, 'CFBundleDisplayName', names, edits);
  const locales = Object.values(objectAt(settings, 'locales'));
  for (const locale of locales.filter(isJsonObject)) renameInLocale(locale, names, edits);
  renameInPermissions(settings, names, edits);
  return { ...written(text, document, edits), locales: locales.filter(isText), current };
}

export const renameInLocaleJson: RenameRule = (text, names) => {
  const document: unknown = JSON.parse(text);
  const edits = noteEdits();
  if (isJsonObject(document)) renameInLocale(document, names, edits);
  renameInPermissions(document, names, edits);
  return written(text, document, edits);
};

/** A language that has a name of its own keeps it. */
function renameInLocale(locale: JsonObject, names: Names, edits: Edits): void {
  for (const [key, value] of Object.entries(locale)) {
    if (isJsonObject(value)) renameInLocale(value, names, edits);
    else if (/^(CFBundleDisplayName|app_name)$/.test(key) && names.oldNames.some((name) => name === value))
      setName(locale, key, names, edits);
  }
}

function renameInPermissions(node: unknown, names: Names, edits: Edits): void {
  if (Array.isArray(node)) for (const item of node) renameInPermissions(item, names, edits);
  if (!isJsonObject(node)) return;
  for (const [key, value] of Object.entries(node)) {
    if (!isText(value)) renameInPermissions(value, names, edits);
    else if (isPermissionKey(key)) {
      const renamed = withNewName(value, names);
      if (edits.note('permission', value, renamed)) node[key] = renamed;
    }
  }
}

/** A missing field is never added. */
function setName(holder: JsonObject, key: string, { newName }: Names, edits: Edits): void {
  const value = holder[key];
  if (isText(value) && edits.note('desk', value, newName)) holder[key] = newName;
}

const isText = (value: unknown): value is string => typeof value === 'string';

const objectAt = (holder: JsonObject, key: string): JsonObject => asObject(holder[key]) ?? {};

const written = (text: string, document: unknown, { edits }: Edits): Rewritten => ({
  text: edits.length > 0 ? jsonLike(text, document) + (text.endsWith('\n') ? '\n' : '') : text,
  edits,
});
