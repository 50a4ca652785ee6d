import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { errorCode, replaceFile } from '../../../common/files/writing/replace-file.ts';
import type { UserMessage } from '../../../shared/records/chat-message.ts';
import { type SavedUpload, saveUploads, type Upload } from '../attachments/save-uploads.ts';
import { type Conversation, withMessages } from '../conversation/conversation.ts';

/** A message on its way into the chat, with its files as the window sent them. */
export interface WaitingMessage {
  message: UserMessage;
  uploads: readonly Upload[];
}

/**
 * Keeps a message while its turn waits for the cloud or a repository, which can take minutes. It lies beside the chat:
 * one with a new message would look changed to the pull that a shared project may be waiting for.
 */
export function waitingMessage(projectDir: string) {
  const file = join(projectDir, '.velmora', 'waiting-message.json');

  async function read(): Promise<WaitingMessage | undefined> {
    try {
      return JSON.parse(await readFile(file, 'utf8'));
    } catch (error) {
      if (errorCode(error) !== 'ENOENT') console.warn(`[chat] ${file} can't be read:`, error);
      return undefined;
    }
  }

  return {
    read,
    keep: (waiting: WaitingMessage) => replaceFile(file, JSON.stringify(waiting), { mode: 0o600 }),
    drop: () => rm(file, { force: true }),
    /** The chat with what a crash has left here, unless that had arrived. */
    async addTo(conversation: Conversation): Promise<Conversation> {
      const left = await read();
      if (!left || conversation.messages.some(({ id }) => id === left.message.id)) return conversation;
      return withMessages(
        conversation,
        withUploads(left.message, await saveUploads(projectDir, left.uploads)),
      );
    },
  };
}

export function withUploads(message: UserMessage, uploads: readonly SavedUpload[]): UserMessage {
  const { image, file } = Object.groupBy(uploads, ({ kind = 'image' }) => kind);
  return {
    ...message,
    images: image?.map(({ path }) => path),
    files: file?.map(({ path, name, size }) => ({ path, name, size })),
  };
}
