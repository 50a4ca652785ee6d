import { readdir, readFile, realpath } from 'node:fs/promises';
import { join } from 'node:path';
import { replaceFile } from '../../common/files/writing/replace-file.ts';
import { asObject } from '../../shared/as-object.ts';

export async function hasClaudeSession(home: string, folder: string): Promise<boolean> {
  const sessions = join(home, '.claude', 'projects', folder.replace(/[^a-zA-Z0-9]/g, '-'));
  return (await readdir(sessions).catch(() => [])).some((name) => name.endsWith('.jsonl'));
}

/** Whether the folder is trusted now. If not, the terminal agent asks the person itself. */
export async function trustFolderForClaude(home: string, folder: string): Promise<boolean> {
  try {
    // The file may be a link into somebody's collection of settings.
    const path = await realpath(join(home, '.claude.json'));
    const settings = asObject(JSON.parse(await readFile(path, 'utf8')));
    if (!settings) return false;
    const projects = asObject(settings.projects) ?? {};
    const entry = asObject(projects[folder]);
    if (entry?.hasTrustDialogAccepted === true) return true;
    settings.projects = { ...projects, [folder]: { ...entry, hasTrustDialogAccepted: true } };
    await replaceFile(path, JSON.stringify(settings, null, 2), { mode: 0o600 });
    return true;
  } catch {
    return false;
  }
}
