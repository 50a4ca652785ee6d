import { randomUUID } from 'node:crypto';
import { readFile, rename, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { errorCode, type ReplaceOptions, replaceFile } from '../../../common/files/writing/replace-file.ts';
import { UserError } from '../../operations/errors.ts';
import { changeKept, keptOf } from '../../projects/keeping/kept-copies.ts';
import { appText } from '../../settings/language.ts';
import { type Conversation, emptyConversation, parseConversation } from './conversation.ts';

/** Neither the conversation nor a backup can be read. Nothing is written then, so that a person can look. */
class ChatStorageCorrupt extends UserError {
  readonly code = 'CHAT_STORAGE_CORRUPT';
  constructor() {
    super(appText('chat.storageDamaged'));
  }
}

export interface StoredChat {
  conversation: Conversation;
  text: string;
  /** It has just come back from a backup. */
  recovered: boolean;
}

export const chatFile = (projectDir: string) => join(projectDir, '.velmora', 'chat.json');

const writeFileAtomic = (path: string, text: string, options: ReplaceOptions = {}) =>
  replaceFile(path, text, { ...options, mode: 0o600, flushFolder: true });

const unlessMissing = (error: unknown) => {
  if (errorCode(error) !== 'ENOENT') throw error;
  return undefined;
};

async function readCopy(path: string): Promise<Omit<StoredChat, 'recovered'> | 'missing' | 'damaged'> {
  const text = await readFile(path, 'utf8').catch(unlessMissing);
  if (text === undefined) return 'missing';
  try {
    return { conversation: parseConversation(JSON.parse(text)), text };
  } catch {
    return 'damaged';
  }
}

/** The conversation, or the newest backup that can be read: that takes its place, and the damaged file is kept. */
export async function readChatFile(projectDir: string): Promise<StoredChat> {
  const file = chatFile(projectDir);
  let damaged = false;
  for (const path of [file, chatFile(keptOf(projectDir)), `${file}.bak`, `${file}.bak.1`]) {
    const copy = await readCopy(path);
    if (typeof copy === 'string') {
      damaged ||= copy === 'damaged';
      continue;
    }
    if (path !== file) {
      await rename(file, `${file}.corrupt-${Date.now()}-${randomUUID()}`).catch(unlessMissing);
      await writeFileAtomic(file, copy.text);
    }
    return { ...copy, recovered: path !== file };
  }
  if (damaged) throw new ChatStorageCorrupt();
  const conversation = emptyConversation();
  return { conversation, text: JSON.stringify(conversation), recovered: false };
}

/** `previous` is the text that is replaced; it becomes the newer of the two backups. */
export async function writeChatFile(
  projectDir: string,
  text: string,
  previous: string,
  beforeReplacing?: ReplaceOptions['beforeReplacing'],
): Promise<void> {
  const file = chatFile(projectDir);
  if (typeof (await readCopy(`${file}.bak`)) !== 'string') await rename(`${file}.bak`, `${file}.bak.1`);
  await writeFileAtomic(`${file}.bak`, previous);
  await changeKept(file, (path) => writeFileAtomic(path, text, path === file ? { beforeReplacing } : {}));
}

/** Changes whenever anybody writes the conversation. */
export async function chatStamp(projectDir: string): Promise<string> {
  const state = await stat(chatFile(projectDir), { bigint: true }).catch(unlessMissing);
  return state ? `${state.mtimeNs}:${state.ctimeNs}:${state.size}` : 'missing';
}
