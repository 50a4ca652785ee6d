import { join } from 'node:path';
import { pathExists } from '../../../common/files/walk-files.ts';
import { replaceFile } from '../../../common/files/writing/replace-file.ts';
import type { Conversation } from '../../agent/conversation/conversation.ts';
import { readProjectFiles } from '../../archive/collect-files.ts';
import type { ArchiveContents } from '../archive/extract.ts';
import { chatPath, notePaths } from '../archive/guard.ts';
import type { PullPlan } from './journal.ts';

/**
 * No commit holds the chat. So one with messages that the arriving one lacks is copied first, and so are the agent's
 * notes of a computer with changes of its own. Answers whether anything lies aside.
 */
export async function keepAside(
  dir: string,
  { aside, unsynced }: PullPlan,
  own: Conversation,
  arriving: ArchiveContents,
): Promise<boolean> {
  const known = new Set((arriving.conversation ?? own).messages.map(({ id }) => id));
  const losesMessages = own.messages.some(({ id, role }) => role !== 'system' && !known.has(id));
  const paths = [...(losesMessages ? [chatPath] : []), ...(unsynced ? notePaths : [])];
  for (const { path, content } of await readProjectFiles(dir, paths)) {
    const next = arriving.chatFiles.find((file) => file.path === path)?.content;
    const isReplaced = path === chatPath || (next && Buffer.compare(next, content) !== 0);
    if (isReplaced) await replaceFile(join(dir, path.replace('.velmora', aside)), content, { mode: 0o600 });
  }
  return pathExists(join(dir, aside));
}
