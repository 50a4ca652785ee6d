import { pathInside } from '../../../common/files/path-inside.ts';
import { isFolder } from '../../../common/files/walk-files.ts';
import { within } from '../../../common/waiting/within.ts';
import type { FolderVerdict } from '../../../shared/records/publishing/publishing.ts';
import type { Model } from '../../models/model.ts';
import { messageOf } from '../../operations/errors.ts';
import { detectKind, findAppRoots } from '../../projects/stack/app-roots.ts';
import { askForDraft } from '../drafts/ask-for-draft.ts';
import { folderOutline } from './folder-outline.ts';
import { parseFolderVerdict, withOptions } from './parse-verdict.ts';

const unsure = (by: FolderVerdict['by']): FolderVerdict => ({ verdict: 'unsure', dir: '.', summary: '', by });

/** What a folder holds: by its structure, else as a model sees it. Only advice, so it never fails. */
export async function scanFolder(
  folder: string | undefined,
  getModel: () => Promise<Model>,
  language: string,
): Promise<FolderVerdict> {
  if (!folder || !(await isFolder(folder))) return unsure('rules');
  try {
    const ruled = await within(15_000, judgeByRules(folder));
    if (ruled) return ruled;
    const guess = parseFolderVerdict(await askModel(folder, getModel, language));
    return guess ? await heldAgainst(folder, guess) : unsure('ai');
  } catch (error) {
    console.warn('[folder-scan]', messageOf(error));
    return unsure('ai');
  }
}

async function judgeByRules(folder: string): Promise<FolderVerdict | undefined> {
  const [first, ...others] = await findAppRoots(folder);
  if (!first) return undefined;
  return withOptions(
    { verdict: first.stack === 'web' ? 'site' : 'app', dir: first.appRoot, summary: '', by: 'rules' },
    others.map(({ appRoot }) => appRoot),
  );
}

async function askModel(folder: string, getModel: () => Promise<Model>, language: string): Promise<string> {
  const [model, prompt] = await Promise.all([getModel(), folderOutline(folder)]);
  return askForDraft(model, { kind: 'folder-scan', language }, { prompt, maxTokens: 800, seconds: 60 });
}

/** A model may name folders that are not there, and see a website where there is none. */
async function heldAgainst(folder: string, guess: FolderVerdict): Promise<FolderVerdict> {
  const dir = (await isFolderInside(folder, guess.dir)) ? guess.dir : '.';
  const options: string[] = [];
  for (const option of guess.options ?? []) if (await isFolderInside(folder, option)) options.push(option);
  const checked = withOptions({ ...guess, dir }, options);
  const isNoSite = guess.verdict === 'site' && !(await detectKind(folder, dir));
  return isNoSite ? { ...checked, verdict: 'code', summary: '' } : checked;
}

async function isFolderInside(folder: string, dir: string): Promise<boolean> {
  const path = await pathInside(folder, dir);
  return path !== undefined && isFolder(path);
}
