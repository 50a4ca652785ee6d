import { join } from 'node:path';
import { replaceFile } from '../../../common/files/writing/replace-file.ts';
import type { Conversation } from '../../agent/conversation/conversation.ts';
import { readProjectFiles } from '../../archive/collect-files.ts';
import type { ArchiveContents } from '../archive/extract.ts';
import { chatPath, notePaths } from '../archive/guard.ts';

/**
 * No commit holds the chat. So one with messages that the arriving one lacks is copied first, with the agent's notes.
 * Answers where they lie, if there are any.
 */
export async function keepAside(
  dir: string,
  own: Conversation,
  arriving: ArchiveContents,
): Promise<string | undefined> {
  const known = new Set((arriving.conversation ?? own).messages.map(({ id }) => id));
  if (own.messages.every(({ id, role }) => role === 'system' || known.has(id))) return undefined;
  const aside = `.velmora/before-pull/${new Date().toISOString().replace(/[:.]/g, '-')}`;
  for (const { path, content } of await readProjectFiles(dir, [chatPath, ...notePaths])) {
    const next = arriving.chatFiles.find((file) => file.path === path)?.content;
    const isReplaced = path === chatPath || (next && Buffer.compare(next, content) !== 0);
    if (isReplaced) await replaceFile(join(dir, path.replace('.velmora', aside)), content, { mode: 0o600 });
  }
  return aside;
}
