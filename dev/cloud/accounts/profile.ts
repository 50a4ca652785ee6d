import { randomUUID } from 'node:crypto';
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { contentTypeOf } from '../../../common/files/names/content-type.ts';
import type { Cloud } from '../cloud.ts';
import { notFound, Refusal, Reply, type Routes, type Said, textOf } from '../http/router.ts';
import type { User } from './accounts.ts';

const largestAvatar = 1024 * 1024;
const avatarFormats = ['png', 'jpeg', 'webp', 'gif'];

/** Each picture has an address of its own, since clients keep what they fetched once. */
export const avatarPath = (user: User): string =>
  `/storage/v1/object/public/avatars/${user.avatar ?? `${user.id}.svg?${new URLSearchParams({ of: initialOf(user) })}`}`;

/** Name, picture and personal memory. */
export function profile(cloud: Cloud): Routes {
  const { accounts } = cloud;
  const folder = join(cloud.folder, 'avatars');

  const shown = (user: User) => ({
    id: user.id,
    email: user.email,
    nickname: user.nickname,
    avatar_url: cloud.address + avatarPath(user),
    avatar_custom: user.avatar !== undefined,
  });

  async function storeAvatar(user: User, dataUrl: string) {
    const [, type = '', data = ''] = /^data:image\/(\w+);base64,(.+)$/.exec(dataUrl) ?? [];
    const bytes = Buffer.from(data, 'base64');
    if (!avatarFormats.includes(type) || bytes.length === 0) throw new Refusal(400, texts.picture);
    if (bytes.length > largestAvatar) throw new Refusal(413, texts.pictureSize);
    const name = `${randomUUID()}.${type}`;
    await mkdir(folder, { recursive: true });
    await writeFile(join(folder, name), bytes);
    await removeAvatar(user);
    accounts.change(user, { avatar: name });
  }

  async function removeAvatar(user: User) {
    if (user.avatar) await rm(join(folder, user.avatar), { force: true });
    accounts.change(user, { avatar: undefined });
  }

  return {
    'GET /api/me': accounts.signedIn((_call, user) => shown(user)),
    'PATCH /api/me': accounts.signedIn(async ({ body }, user) => {
      const nickname = textOf(body.nickname);
      if ([...nickname].length > 30) throw new Refusal(400, texts.nickname);
      if (typeof body.avatar === 'string') await storeAvatar(user, body.avatar);
      if (body.avatar === null) await removeAvatar(user);
      if (body.nickname !== undefined) accounts.change(user, { nickname: nickname || undefined });
      return shown(user);
    }),
    'GET /storage/v1/object/public/avatars/:file': async ({ params }) => {
      const file = params.file ?? '';
      const initialsOf = accounts.find(file.replace(/\.svg$/, ''));
      if (initialsOf) return new Reply(200, { 'content-type': 'image/svg+xml' }, drawInitial(initialsOf));
      const owner = accounts.list().find((user) => user.avatar === file);
      if (!owner) throw notFound();
      return new Reply(200, { 'content-type': contentTypeOf(file) }, await readFile(join(folder, file)));
    },
    'GET /api/me/memory': accounts.signedIn((_call, user) => ({ markdown: user.memory ?? '', dropped: [] })),
    'PUT /api/me/memory': accounts.signedIn(({ body }, user) => {
      const kept = trimMemory(typeof body.markdown === 'string' ? body.markdown : '');
      accounts.change(user, { memory: kept.markdown });
      return kept;
    }),
  };
}

/** Forty entries of 300 characters, 4,000 in all; what goes beyond is handed back. */
function trimMemory(markdown: string): { markdown: string; dropped: string[] } {
  const kept: string[] = [];
  const dropped: string[] = [];
  let entries = 0;
  let size = 0;
  for (const line of markdown.split('\n')) {
    const entry = /^\s*[-*]\s+(.*)$/.exec(line)?.[1];
    const fits =
      size + line.length + 1 <= 4000 && (entry === undefined || (entries < 40 && entry.length <= 300));
    if (fits) {
      kept.push(line);
      size += line.length + 1;
      if (entry !== undefined) entries += 1;
    } else if (line.trim()) dropped.push(entry ?? line);
  }
  return { markdown: kept.join('\n'), dropped };
}

function initialOf({ email, nickname }: User): string {
  const [initial = '?'] = (nickname ?? email).toUpperCase().replace(/[<>&]/g, '');
  return initial;
}

/** Until a person chooses a picture, their initial stands on water of their own shade. */
function drawInitial(user: User): string {
  const hue = 190 + (Number.parseInt(user.id.slice(0, 4), 16) % 70);
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96" width="256" height="256">
<rect width="96" height="96" fill="hsl(${hue} 45% 38%)"/>
<path d="M0 70q12-3 24 0t24 0 24 0 24 0v26H0z" fill="hsl(${hue} 52% 30%)"/>
<text x="48" y="61" text-anchor="middle" font-family="Hanken Grotesk,Noto Sans SC,system-ui,sans-serif" font-size="40" font-weight="600" fill="#fff">${initialOf(user)}</text>
</svg>`;
}

const texts = {
  nickname: {
    zh: '昵称最多 30 个字',
    en: 'A name can have up to 30 characters',
    id: 'Nama paling panjang 30 karakter',
  },
  picture: {
    zh: '这张图片用不了，换一张 PNG 或 JPG',
    en: "This picture can't be used. Choose a PNG or JPG",
    id: 'Gambar ini tidak dapat dipakai. Pilih PNG atau JPG',
  },
  pictureSize: {
    zh: '图片超过 1 MB，换一张小一点的',
    en: 'The picture is larger than 1 MB. Choose a smaller one',
    id: 'Gambar lebih dari 1 MB. Pilih yang lebih kecil',
  },
} satisfies Record<string, Said>;
