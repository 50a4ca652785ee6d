import { join } from 'node:path';
import { readIfThere } from '../../common/files/read-if-there.ts';
import { replaceFile } from '../../common/files/writing/replace-file.ts';
import type { RenameRequest } from '../../shared/bridge/areas/release/rename.ts';
import { replaceProductNames } from '../../shared/products/product-names.ts';
import { readDecisions, writeDecisions } from '../agent/context/decisions.ts';

export const memoryFiles = ['brief.json', 'decisions.md'] as const;

type NewNames = Pick<RenameRequest, 'store' | 'short'>;

/** Tells the agent of the new name in what it remembers. Answers the files that could not be changed. */
export async function rewriteRenameMemory(dir: string, oldNames: readonly string[], names: NewNames) {
  const outcomes = await Promise.allSettled([
    renameInBrief(dir, oldNames, names),
    noteInDecisions(dir, oldNames, names),
  ]);
  return memoryFiles.filter((_file, at) => outcomes[at]?.status === 'rejected');
}

async function renameInBrief(dir: string, oldNames: readonly string[], { short }: NewNames): Promise<void> {
  const path = join(dir, '.velmora', 'brief.json');
  const text = await readIfThere(path);
  if (text === undefined) return;
  const brief: unknown = JSON.parse(text);
  // A product may be called "draft".
  const renamed = (key: string, value: unknown) =>
    typeof value === 'string' && key !== 'status' ? replaceProductNames(value, oldNames, short).text : value;
  const after = JSON.stringify(brief, renamed, 2);
  if (after !== JSON.stringify(brief, null, 2)) await replaceFile(path, `${after}\n`);
}

async function noteInDecisions(
  dir: string,
  oldNames: readonly string[],
  { store, short }: NewNames,
): Promise<void> {
  const gone = oldNames.filter((name) => name !== store && name !== short);
  if (gone.length === 0) return;
  const opening = '- 产品已改名:';
  const line = `${opening}${gone.join(' / ')} → ${store}(手机桌面显示 ${short})。以后的界面和文案都用新名,不要再写旧名。`;
  const before = (await readDecisions(dir)).trimEnd();
  if (before.split('\n').findLast((other) => other.startsWith(opening)) === line) return;
  await writeDecisions(dir, `${before}\n${line}`);
}
