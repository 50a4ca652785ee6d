import { mkdir, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { pathInside } from '../../../common/files/path-inside.ts';
import { errorCode, replaceFile } from '../../../common/files/replace-file.ts';
import { inParallel } from '../../../common/waiting/in-parallel.ts';
import { type Conversation, parseConversation } from '../../agent/conversation/conversation.ts';
import type { ConversationStore } from '../../agent/conversation/store.ts';
import { type ArchiveEntry, cloudArchiveLimit, unpackTarGz } from '../../publishing/archive/tar-gz.ts';
import { chatPath, guardArchivePath } from './guard.ts';

/** A file stands where a folder is needed, or the other way round. */
const nameIsTaken = ['EISDIR', 'ENOTDIR', 'EEXIST'];

/** What of an archive may be written into a project. */
export interface ArchiveContents {
  /** The product's own. */
  files: ArchiveEntry[];
  /** What lies beside the conversation. */
  chatFiles: ArchiveEntry[];
  conversation?: Conversation;
}

/** Throws for a damaged archive or conversation, before anything is written. */
export async function readArchive(archive: Uint8Array, { withChat = false } = {}): Promise<ArchiveContents> {
  const allowed = new Map<string, ArchiveEntry>();
  let skipped = 0;
  for (const entry of await unpackTarGz(archive, cloudArchiveLimit)) {
    const path = guardArchivePath(entry.path, { withChat });
    if (path) allowed.set(path, { ...entry, path });
    else skipped++;
  }
  if (skipped > 0) console.warn(`[sync] ${skipped} files of an archive may not be written and were skipped`);
  const chat = allowed.get(chatPath);
  allowed.delete(chatPath);
  const { files = [], chatFiles = [] } = Object.groupBy(allowed.values(), ({ path }) =>
    path.startsWith('.velmora/') ? 'chatFiles' : 'files',
  );
  const conversation = chat && parseConversation(JSON.parse(new TextDecoder().decode(chat.content)));
  return { files, chatFiles, conversation };
}

export async function writeChat(
  dir: string,
  { chatFiles, conversation }: ArchiveContents,
  conversations: ConversationStore,
): Promise<void> {
  await inParallel(chatFiles, 8, async ({ path, content }) => {
    const file = await pathInside(dir, path);
    if (!file) return;
    await replaceFile(file, content, { mode: 0o600 }).catch((error: unknown) => {
      // No later try would change that, and a pull that can't be finished holds up every turn.
      if (!nameIsTaken.includes(errorCode(error) ?? '')) throw error;
      console.warn(`[sync] ${path} of an archive can't be written:`, error);
    });
  });
  if (conversation) await conversations.write(dir, conversation, { preserveRatings: false });
}

/** Fills an empty folder, and answers what it has put there. */
export async function extractArchive(
  archive: Uint8Array,
  dir: string,
  { withChat, conversations }: { withChat?: boolean; conversations: ConversationStore },
): Promise<ArchiveContents> {
  const contents = await readArchive(archive, { withChat });
  await inParallel(contents.files, 32, async ({ path, content }) => {
    const file = await pathInside(dir, path);
    if (!file) return;
    await mkdir(dirname(file), { recursive: true });
    await writeFile(file, content);
  });
  await writeChat(dir, contents, conversations);
  return contents;
}
