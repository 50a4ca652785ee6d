import { join } from 'node:path';
import { textOrNull } from '../../../common/formats/json-shape.ts';
import { asObject, fieldOf, type JsonObject } from '../../../shared/as-object.ts';
import { appSettingsOf, editAppJson, readAppJson } from '../../projects/records/app-json.ts';

async function readSettings(dir: string): Promise<JsonObject> {
  const document = await readAppJson(dir);
  return document ? appSettingsOf(document) : {};
}

async function writeSettings(dir: string, edit: (settings: JsonObject) => void): Promise<void> {
  if (!(await editAppJson(dir, edit))) throw new Error(`${join(dir, 'app.json')} can't be read`);
}

export const writeAppVersion = (dir: string, version: string): Promise<void> =>
  writeSettings(dir, (settings) => {
    settings.version = version;
  });

export const readAndroidPackage = async (dir: string): Promise<string | null> =>
  textOrNull(fieldOf((await readSettings(dir)).android, 'package'));

export const writeAndroidPackage = (dir: string, name: string): Promise<void> =>
  writeSettings(dir, (settings) => {
    settings.android = { ...asObject(settings.android), package: name };
  });
