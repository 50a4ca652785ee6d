import { readdir } from 'node:fs/promises';
import { join, posix, resolve } from 'node:path';
import { pathInside } from '../../common/files/path-inside.ts';
import { replaceFile } from '../../common/files/writing/replace-file.ts';
import type { RenameCodeScan } from '../../shared/bridge/areas/release/rename.ts';
import { readForeignFile } from '../projects/stack/read-foreign-file.ts';
import { renameInAppJson, renameInLocaleJson } from './json-rules.ts';
import { type Names, type Rewritten, withCurrentName } from './rule.ts';
import {
  renameInI18nTitle,
  renameInInfoPlist,
  renameInManifest,
  renameInServerPage,
  renameInStringsXml,
} from './text-rules.ts';

export interface NativeRenamePlan extends Omit<RenameCodeScan, 'edits'> {
  files: { file: string; before: string; out: Rewritten }[];
}

const largest = 1_000_000;
const androidResources = 'android/app/src/main/res';

/** Everything that a new name would change in an app's own files, and what must be changed by hand. */
async function planNativeRename(
  root: string,
  oldNames: readonly string[],
  newName: string,
): Promise<NativeRenamePlan> {
  let names: Names = { oldNames, newName };
  const files: NativeRenamePlan['files'] = [];
  const manual: string[] = [];
  const planned = new Set<string>();
  const plan = async <Out extends Rewritten>(file: string, rule: (text: string, names: Names) => Out) => {
    const before = planned.has(file) ? undefined : await readSmall(root, file);
    planned.add(file);
    if (before === undefined) return undefined;
    try {
      const out = rule(before, names);
      if (out.edits.length > 0) files.push({ file, before, out });
      return out;
    } catch {
      manual.push(file);
      return undefined;
    }
  };

  const iosFolders = await foldersIn(root, 'ios');
  const hasNativeIos = iosFolders.some(isXcodeProject);
  const app = await plan('app.json', (text) => renameInAppJson(text, names, hasNativeIos));
  names = withCurrentName(names, app?.current);
  for (const path of app?.locales ?? []) {
    if (await pathInside(root, path)) await plan(posix.normalize(path), renameInLocaleJson);
    else manual.push(path);
  }
  for (const folder of iosFolders) await plan(`${folder}/Info.plist`, renameInInfoPlist);
  for (const folder of await foldersIn(root, androidResources)) {
    const name = posix.basename(folder);
    if (name.startsWith('values'))
      await plan(`${folder}/strings.xml`, (text) => renameInStringsXml(text, names, name !== 'values'));
  }
  await plan('android/app/src/main/AndroidManifest.xml', renameInManifest);
  await plan('lib/i18n.tsx', renameInI18nTitle);
  await plan('src/i18n/dictionaries.ts', renameInI18nTitle);
  await plan('server/src/app/page.tsx', renameInServerPage);
  manual.push(...(await findManualRenameFiles(root, names.oldNames, iosFolders)));
  return { files, manual, current: app?.current ?? null };
}

/** Programs and project files that name the app: no rule could change them safely. */
async function findManualRenameFiles(
  root: string,
  oldNames: readonly string[],
  iosFolders: string[],
): Promise<string[]> {
  const naming = (pattern: RegExp) => (text: string) =>
    pattern.test(text) && oldNames.some((name) => name !== '' && text.includes(name));
  const inLanguages = (await Promise.all(iosFolders.map((folder) => foldersIn(root, folder))))
    .flat()
    .filter((folder) => folder.endsWith('.lproj'));
  const xcodeProjects = iosFolders.filter(isXcodeProject);
  const places: [files: string[], matters: (text: string) => boolean][] = [
    [
      ['js', 'ts', 'mjs', 'cjs'].map((ending) => `app.config.${ending}`),
      (text) => /name *:|displayName/i.test(text),
    ],
    [inLanguages.map((folder) => `${folder}/InfoPlist.strings`), naming(/./)],
    [
      xcodeProjects.map((folder) => `${folder}/project.pbxproj`),
      naming(/INFOPLIST_KEY_CFBundleDisplayName|PRODUCT_NAME/),
    ],
    [
      xcodeProjects.length > 0 ? iosFolders.map((folder) => `${folder}/InfoPlist.xcstrings`) : [],
      naming(/CFBundleDisplayName/),
    ],
    [['android/app/build.gradle', 'android/app/build.gradle.kts'], naming(/resValue|appName|app_name/)],
    [['ts', 'json', 'js'].map((ending) => `capacitor.config.${ending}`), naming(/appName/)],
  ];
  const found: string[] = [];
  for (const [files, matters] of places)
    for (const file of files) if (matters((await readSmall(root, file)) ?? '')) found.push(file);
  return found;
}

export const previewNativeRename = async (
  ...asked: Parameters<typeof planNativeRename>
): Promise<RenameCodeScan> => scanOf(await planNativeRename(...asked));

/** All files or none: after a failed write the earlier ones get their old text back. */
export async function applyNativeRename(
  root: string,
  oldNames: readonly string[],
  newName: string,
  write: (path: string, text: string) => Promise<void> = replaceFile,
): Promise<RenameCodeScan> {
  const plan = await planNativeRename(root, oldNames, newName);
  for (const [at, { file, out }] of plan.files.entries()) {
    try {
      await write(resolve(root, file), out.text);
    } catch (error) {
      await Promise.allSettled(
        plan.files.slice(0, at).map((done) => write(resolve(root, done.file), done.before)),
      );
      throw error;
    }
  }
  return scanOf(plan);
}

const scanOf = ({ files, manual, current }: NativeRenamePlan): RenameCodeScan => ({
  edits: files.flatMap(({ file, out }) => out.edits.map((edit) => ({ file, ...edit }))),
  manual,
  current,
});

const isXcodeProject = (folder: string) => folder.endsWith('.xcodeproj');

/** A file that is large, unreadable or a link out of the project counts as absent. */
async function readSmall(root: string, file: string): Promise<string | undefined> {
  const path = await pathInside(root, file);
  const text = path && (await readForeignFile(path));
  return text && text.length < largest ? text : undefined;
}

async function foldersIn(root: string, folder: string): Promise<string[]> {
  const entries = await readdir(join(root, folder), { withFileTypes: true }).catch(() => []);
  return entries
    .filter((entry) => entry.isDirectory() && entry.name !== 'Pods' && !entry.name.startsWith('.'))
    .map((entry) => `${folder}/${entry.name}`)
    .sort();
}
