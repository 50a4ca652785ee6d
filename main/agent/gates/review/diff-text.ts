import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { cutText } from '../../../../shared/text/cut-text.ts';
import { getQualitySettings } from '../../../models/quality-settings.ts';
import { SecretMask } from '../../secrets/secret-mask.ts';
import { checkableFiles } from '../checkable-files.ts';
import type { GateProject } from '../quality-context.ts';
import { lineDiff } from './line-diff.ts';

const maxFiles = 20;

type VersionedProject = Pick<GateProject, 'projectDir' | 'git'>;

export interface ChangeDiff {
  text: string;
  changedLines: number;
}

/** What has changed in the code since the last commit, as the reviewer reads it. */
export async function changeDiffText(
  { projectDir, git }: VersionedProject,
  changed: readonly string[],
  limit = 40_000,
): Promise<ChangeDiff> {
  const files = checkableFiles(changed).slice(0, maxFiles);
  const committed = await git.textsAtHead(projectDir, files);
  const sections: string[] = [];
  let changedLines = 0;
  for (const [index, file] of files.entries()) {
    const before = committed[index] ?? '';
    const after = await readFile(join(projectDir, file), 'utf8').catch(() => '');
    if (before === after) continue;
    const diff = lineDiff(before, after);
    changedLines += diff.split('\n').filter((line) => /^[+-]/.test(line)).length;
    sections.push(`### ${file}${before ? '' : '(新文件)'}${after ? '' : '(已删除)'}\n${diff}`);
  }
  const text = new SecretMask(projectDir).hide(sections.join('\n\n'));
  return { text: text.length > limit ? `${cutText(text, limit)}\n…(后面截断)` : text, changedLines };
}

/** Nothing when the change is too small to be worth a review. */
export async function reviewDiff(
  project: VersionedProject,
  changed: readonly string[],
): Promise<ChangeDiff | undefined> {
  const diff = await changeDiffText(project, changed);
  return diff.text && diff.changedLines >= (getQualitySettings().reviewMinLines ?? 15) ? diff : undefined;
}
