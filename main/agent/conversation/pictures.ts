import { randomUUID } from 'node:crypto';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { contentTypeOf } from '../../../common/files/names/content-type.ts';
import { pathInside } from '../../../common/files/path-inside.ts';
import type { MessageShots } from '../../../shared/bridge/areas/chat.ts';
import type { ChatMessage } from '../../../shared/records/chat-message.ts';

const shotsFolder = '.velmora/shots';

/** Keeps a turn's screenshots; answers their paths inside the project. */
export async function saveShots(projectDir: string, pngs: readonly Uint8Array[]): Promise<string[]> {
  if (pngs.length > 0) await mkdir(join(projectDir, shotsFolder), { recursive: true });
  return Promise.all(
    pngs.map(async (png) => {
      const path = `${shotsFolder}/${Date.now()}-${randomUUID().slice(0, 6)}.png`;
      await writeFile(join(projectDir, path), png, { mode: 0o600 });
      return path;
    }),
  );
}

/** A conversation may come from another person's computer, so its paths count only inside our own folder. */
async function shotDataUrl(projectDir: string, path: string): Promise<string | null> {
  try {
    const file = await pathInside(
      join(projectDir, '.velmora'),
      resolve(projectDir, path.replaceAll('\\', '/')),
    );
    if (!file) return null;
    const type = /^image\/(jpeg|webp|gif)$/.exec(contentTypeOf(file))?.[0] ?? 'image/png';
    return `data:${type};base64,${await readFile(file, 'base64')}`;
  } catch {
    return null;
  }
}

function picturesOf(message: ChatMessage): string[] {
  if (message.role === 'assistant') return message.shots?.slice(-3) ?? [];
  return message.role === 'user' ? (message.images ?? []) : [];
}

export async function messageShots(
  projectDir: string,
  messages: readonly ChatMessage[],
): Promise<MessageShots> {
  const shots: [string, string[]][] = [];
  for (const message of messages) {
    const read = await Promise.all(picturesOf(message).map((path) => shotDataUrl(projectDir, path)));
    const urls = read.filter((url) => url !== null);
    if (urls.length > 0) shots.push([message.id, urls]);
  }
  return Object.fromEntries(shots);
}
