import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { replaceFile } from '../../common/replace-file.ts';

interface ExpoConfig {
  name?: string;
  extra?: Record<string, unknown>;
}

/** Changes the `expo` part of an app's `app.json`. Answers false, and changes nothing, where there is none. */
export async function changeExpoConfig(dir: string, change: (expo: ExpoConfig) => void): Promise<boolean> {
  const path = join(dir, 'app.json');
  const document = await readFile(path, 'utf8')
    .then(JSON.parse)
    .catch(() => undefined);
  if (typeof document?.expo !== 'object' || document.expo === null) return false;
  change(document.expo);
  await replaceFile(path, `${JSON.stringify(document, null, 2)}\n`);
  return true;
}
