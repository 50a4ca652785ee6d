/** The messages once more, in small pages, so that showing a long chat never parses all of it. */

import { randomUUID } from 'node:crypto';
import { link, mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { replaceFile } from '../../../common/files/writing/replace-file.ts';
import { inParallel } from '../../../common/waiting/in-parallel.ts';
import { isJsonObject } from '../../../shared/as-object.ts';
import type { ChatMessage } from '../../../shared/records/chat-message.ts';
import { chatStamp } from './chat-file.ts';
import { parseConversation } from './conversation.ts';

export const chatViewPageSize = 40;

export interface ChatViewIndex {
  /** The stamp of the conversation that the pages were made from. */
  source: string;
  /** The folder of the pages. */
  generation: string;
  count: number;
  /** By message: its page. */
  locations: Record<string, number>;
}

const isGeneration = (name: unknown) => typeof name === 'string' && /^[0-9a-f-]{36}$/.test(name);
const viewFolder = (projectDir: string) => join(projectDir, '.velmora', 'chat-view');
const indexFile = (projectDir: string) => join(viewFolder(projectDir), 'index.json');
const pageFile = (projectDir: string, generation: string, page: number) =>
  join(viewFolder(projectDir), generation, `${page}.json`);
export const pageOf = (position: number) => Math.floor(position / chatViewPageSize);

async function readIndex(projectDir: string): Promise<ChatViewIndex | undefined> {
  try {
    const index: ChatViewIndex = JSON.parse(await readFile(indexFile(projectDir), 'utf8'));
    const { generation, count, locations } = index;
    const counted = Number.isSafeInteger(count) && count >= 0;
    return isGeneration(generation) && counted && isJsonObject(locations) ? index : undefined;
  } catch {
    return undefined;
  }
}

/** The stored view, when it shows the conversation as it is now. */
export async function currentView(projectDir: string): Promise<ChatViewIndex | undefined> {
  const [index, stamp] = await Promise.all([readIndex(projectDir), chatStamp(projectDir)]);
  return stamp !== 'missing' && index?.source === stamp ? index : undefined;
}

export async function readViewPage(
  projectDir: string,
  { generation, count }: ChatViewIndex,
  page: number,
): Promise<ChatMessage[]> {
  const text = await readFile(pageFile(projectDir, generation, page), 'utf8');
  const { messages } = parseConversation({ messages: JSON.parse(text), history: [] });
  const expected = Math.min(chatViewPageSize, count - page * chatViewPageSize);
  if (messages.length !== expected) throw new Error('Incomplete conversation page');
  return messages;
}

export async function buildView(projectDir: string, messages: readonly ChatMessage[]): Promise<void> {
  const previous = await readIndex(projectDir);
  const generation = randomUUID();
  const folder = viewFolder(projectDir);
  await mkdir(join(folder, generation), { recursive: true });
  try {
    const pages = Array.from({ length: Math.ceil(messages.length / chatViewPageSize) }, (_, page) => page);
    await inParallel(pages, 8, (page) =>
      placePage(
        pageFile(projectDir, generation, page),
        JSON.stringify(messages.slice(page * chatViewPageSize, (page + 1) * chatViewPageSize)),
        previous && pageFile(projectDir, previous.generation, page),
      ),
    );
    const locations = Object.fromEntries(messages.map(({ id }, position) => [id, pageOf(position)]));
    const source = await chatStamp(projectDir);
    const index: ChatViewIndex = { source, generation, count: messages.length, locations };
    await replaceFile(indexFile(projectDir), JSON.stringify(index), { mode: 0o600 });
  } catch (error) {
    await rm(join(folder, generation), { recursive: true, force: true });
    throw error;
  }
  for (const name of await readdir(folder)) {
    if (isGeneration(name) && name !== generation)
      await rm(join(folder, name), { recursive: true, force: true });
  }
}

/** Nobody reads a generation before the index names it, and a page that a power cut has torn is made again. */
async function placePage(path: string, text: string, former?: string): Promise<void> {
  const unchanged = former && (await readFile(former, 'utf8').catch(() => undefined)) === text;
  const write = () => writeFile(path, text, { mode: 0o600 });
  // Not every file system has links.
  await (unchanged ? link(former, path).catch(write) : write());
}
