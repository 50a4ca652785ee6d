import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { jsonLike } from '../../common/json-text.ts';
import { replaceFile } from '../../common/replace-file.ts';
import { isJsonObject, type JsonObject } from '../../shared/as-object.ts';

/** An app's settings stand under `expo`, or at the top of a file without it. */
export function appSettingsOf(document: unknown): JsonObject {
  if (!isJsonObject(document)) throw new Error('app.json holds no settings');
  return isJsonObject(document.expo) ? document.expo : document;
}

/** Changes the settings that are there and keeps the file's indentation. Answers false where there is no file. */
export async function editAppJson(dir: string, edit: (settings: JsonObject) => void): Promise<boolean> {
  const path = join(dir, 'app.json');
  const text = await readFile(path, 'utf8').catch(() => undefined);
  if (text === undefined) return false;
  const document: unknown = JSON.parse(text);
  edit(appSettingsOf(document));
  await replaceFile(path, `${jsonLike(text, document)}\n`);
  return true;
}
