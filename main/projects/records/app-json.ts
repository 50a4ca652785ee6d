import { join, resolve } from 'node:path';
import { readIfThere } from '../../../common/files/read-if-there.ts';
import { patiently, replaceFile } from '../../../common/files/writing/replace-file.ts';
import { jsonLike } from '../../../common/formats/json-text.ts';
import { makeQueues } from '../../../common/waiting/queue.ts';
import { asObject, isJsonObject, type JsonObject } from '../../../shared/as-object.ts';
import { readForeignFile } from '../stack/read-foreign-file.ts';

const inTurn = makeQueues();

/** An app's settings stand under `expo`, or at the top of a file without it. */
export function appSettingsOf(document: unknown): JsonObject {
  if (!isJsonObject(document)) throw new Error('app.json holds no settings');
  return isJsonObject(document.expo) ? document.expo : document;
}

/** The whole document; null for a file that is missing or broken. */
export async function readAppJson(dir: string): Promise<JsonObject | null> {
  try {
    return asObject(JSON.parse(await readForeignFile(dir, 'app.json')));
  } catch {
    return null;
  }
}

/** Changes the settings that are there and keeps the file's indentation. Answers false where there is no file. */
export const editAppJson = (dir: string, edit: (settings: JsonObject) => void): Promise<boolean> =>
  inTurn(resolve(dir), async () => {
    const path = join(dir, 'app.json');
    const text = await patiently(() => readIfThere(path));
    if (text === undefined) return false;
    const document: unknown = JSON.parse(text);
    edit(appSettingsOf(document));
    await replaceFile(path, `${jsonLike(text, document)}\n`);
    return true;
  });
