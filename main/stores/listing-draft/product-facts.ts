import { pathInside } from '../../../common/files/path-inside.ts';
import { collectFiles } from '../../../common/files/walk-files.ts';
import { fieldOf } from '../../../shared/as-object.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import { readBrief } from '../../agent/brief.ts';
import { readForeignFile } from '../../projects/stack/read-foreign-file.ts';
import { redacted } from '../../publishing/drafts/redacted.ts';

const mostScreens = 40;

/** Secrets go first: one that is cut in two would no longer be recognised. */
export function excerpt(text: string, limit: number): string {
  const clean = redacted(text);
  return clean.length > limit ? `${cutText(clean, limit)}…` : clean;
}

/** What the project's files say about the product. One that can't be read says nothing. */
export async function productFacts(dir: string, appRoot = '.') {
  const read = (folder: string, name: string) => readForeignFile(dir, folder, name).catch(() => '');
  const json = (folder: string, name: string): Promise<unknown> =>
    read(folder, name)
      .then(JSON.parse)
      .catch(() => null);
  const text = (value: unknown, name: string) => {
    const field = fieldOf(value, name);
    return (typeof field === 'string' && field.trim()) || undefined;
  };
  const folders = [...new Set([appRoot, '.'])];
  const appJson = await json(appRoot, 'app.json');
  const app = fieldOf(appJson, 'expo') ?? appJson;
  const manifests = await Promise.all(folders.map((folder) => json(folder, 'package.json')));
  const readmes = await Promise.all(folders.map((folder) => read(folder, 'README.md')));
  const screens = await listScreenFiles((await pathInside(dir, appRoot)) ?? dir);
  const brief = await readBrief(dir);
  return {
    appName: text(app, 'name'),
    appDescription: text(app, 'description'),
    packageDescription: manifests.map((manifest) => text(manifest, 'description')).find(Boolean),
    readme: excerpt(readmes.filter(Boolean).join('\n\n'), 3000) || undefined,
    screens: screens.length > 0 ? screens : undefined,
    brief: brief && brief.status !== 'skipped' ? excerpt(JSON.stringify(brief), 2000) : undefined,
  };
}

async function listScreenFiles(folder: string): Promise<string[]> {
  const options = {
    maxDepth: 3,
    maxFiles: mostScreens,
    sort: true,
    skipDotDirs: true,
    ignoreDirs: new Set(['node_modules']),
    include: (name: string) => /\.[jt]sx?$/.test(name) && !/^\.|^_layout|\.test\./.test(name),
  };
  const starts = ['app', 'src/app', 'src/screens', 'screens'];
  const lists = await Promise.all(starts.map((start) => collectFiles(folder, { ...options, start })));
  return lists.flat().slice(0, mostScreens);
}
