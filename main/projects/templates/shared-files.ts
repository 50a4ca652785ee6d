import { cp } from 'node:fs/promises';
import { join } from 'node:path';
import { pathExists } from '../../../common/files/walk-files.ts';
import type { TemplateName } from './defaults.ts';

/** Whatever is made here has it, also when it comes back from elsewhere. */
export const kitScript = 'scripts/add-kit.mjs';

/** Tools that come with a template and stay ours: existing projects get their newest state. */
export const sharedFiles: readonly string[] = [
  'kits',
  kitScript,
  'scripts/upgrade-expo.mjs',
  'scripts/expo-sdk.json',
  'src/instrumentation-client.ts',
  'lib/tova-dev-relay.ts',
];

/** Answers what the template has of them. */
export async function copyTemplateFiles(
  template: TemplateName,
  targetDir: string,
  templateRoot: string,
): Promise<string[]> {
  const copied: string[] = [];
  for (const path of sharedFiles) {
    const source = join(templateRoot, template, path);
    if (!(await pathExists(source))) continue;
    await cp(source, join(targetDir, path), { recursive: true });
    copied.push(path);
  }
  return copied;
}
