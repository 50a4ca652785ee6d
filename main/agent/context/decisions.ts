import { join } from 'node:path';
import { readIfThere } from '../../../common/files/read-if-there.ts';
import { replaceFile } from '../../../common/files/writing/replace-file.ts';
import { cutText } from '../../../shared/text/cut-text.ts';

/** In characters; the text goes out with every prompt. */
export const decisionsLimit = 4000;

const decisionsPath = (projectDir: string) => join(projectDir, '.velmora', 'decisions.md');

/** What the person has asked for and decided in this project; empty while nothing is written down. */
export async function readDecisions(projectDir: string): Promise<string> {
  return (await readIfThere(decisionsPath(projectDir))) ?? '';
}

export async function writeDecisions(projectDir: string, text: string): Promise<void> {
  const decisions = text.trim();
  if (decisions.length > decisionsLimit)
    throw new Error(`Project requirements must be at most ${decisionsLimit} characters`);
  await replaceFile(decisionsPath(projectDir), decisions && `${decisions}\n`);
}

/** Cut at the end of a line, unless that loses more than half. */
export function capDecisions(text: string): string {
  const decisions = text.trim();
  if (decisions.length <= decisionsLimit) return decisions;
  const head = cutText(decisions, decisionsLimit);
  const lineEnd = head.lastIndexOf('\n');
  return (lineEnd > decisionsLimit / 2 ? head.slice(0, lineEnd) : head).trim();
}
