/** A chat, or one reply of it, as a document of the project. */
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { fitFileName } from '../../../common/files/names/fit-file-name.ts';
import { pathInside } from '../../../common/files/path-inside.ts';
import { errorCode } from '../../../common/files/writing/replace-file.ts';
import { appMessages } from '../../../shared/messages/app/app-messages.ts';
import type { ChatMessage } from '../../../shared/records/chat-message.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import { appText } from '../../settings/language.ts';

export const savedRepliesDir = 'docs/澄舟回复';
const backupDirs = Object.values(appMessages).map((texts) => `docs/${texts['chat.backupDir']}`);

/** The person's talk with the agent, which is nobody else's business. */
export const isChatDocument = (path: string): boolean =>
  [savedRepliesDir, ...backupDirs].some((folder) => path.startsWith(`${folder}/`));

function chatMarkdown(
  messages: readonly ChatMessage[],
  title: string,
  labels: Record<ChatMessage['role'], string>,
): string {
  const sections = messages.flatMap((message) => {
    const who = (message.role === 'user' && message.author) || labels[message.role];
    return [`## ${who} · ${message.createdAt}`, '', message.text.trim(), ''];
  });
  return [`# ${title}`, '', ...sections].join('\n');
}

/** Answers the backup's path inside the project. */
export function backUpChat(
  { dir, name }: Pick<ProjectRecord, 'dir' | 'name'>,
  messages: readonly ChatMessage[],
  now = new Date(),
): Promise<string> {
  const text = chatMarkdown(messages, `${name} · ${appText('chat.backupTitle')}`, {
    user: appText('chat.whoUser'),
    assistant: appText('chat.whoAssistant'),
    system: appText('chat.whoSystem'),
  });
  const stamp = fileStamp(now);
  return writeNew(dir, { folder: `docs/${appText('chat.backupDir')}`, title: '', stamp }, text);
}

/** Answers the document's path inside the project. */
export async function exportReply(projectDir: string, text: unknown, at: string): Promise<string> {
  if (typeof text !== 'string' || text.trim() === '' || text.length > 500_000) throw new Error('EMPTY_REPLY');
  const given = new Date(at);
  const toTheMinute = fileStamp(Number.isNaN(given.getTime()) ? new Date() : given).slice(0, -2);
  const name = { folder: savedRepliesDir, title: titleOf(text), stamp: `-${toTheMinute}` };
  return writeNew(projectDir, name, `${text.trim()}\n`);
}

function titleOf(text: string): string {
  const [line = ''] = text.trim().split('\n', 1);
  const plain = line.replace(/[#*`>_[\]()!]/g, '').replace(/[\\/:?"<|\p{Cc}]+/gu, ' ');
  return cutText(plain.trim(), 30) || 'reply';
}

/** 20260307-090500. Swedes write the largest part first. */
const fileStamp = (time: Date) => time.toLocaleString('sv').replace(/[-:]/g, '').replace(' ', '-');

/** Never over another document: a name that is taken gets a number. */
async function writeNew(
  projectDir: string,
  { folder, title, stamp }: Record<'folder' | 'title' | 'stamp', string>,
  text: string,
): Promise<string> {
  for (let number = 1; ; number++) {
    const path = `${folder}/${fitFileName(title, `${stamp}${number === 1 ? '' : `-${number}`}.md`)}`;
    const file = await pathInside(projectDir, path);
    if (!file) throw new Error(`${path} leads out of the project`);
    await mkdir(dirname(file), { recursive: true });
    try {
      await writeFile(file, text, { flag: 'wx', flush: true });
      return path;
    } catch (error) {
      if (errorCode(error) !== 'EEXIST') throw error;
    }
  }
}
