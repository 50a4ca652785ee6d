import { readFile, stat } from 'node:fs/promises';
import { extname } from 'node:path';
import { resolveReadablePath } from '../paths/guards.ts';

export interface MediaImage {
  data: Buffer;
  mime: 'image/png' | 'image/jpeg' | 'image/gif';
  ext: 'png' | 'jpg' | 'gif';
  /** The size to place it at, in pixels; the bytes may hold more. */
  width: number;
  height: number;
}

const imageTypes: Record<string, MediaImage['ext']> = {
  '.png': 'png',
  '.jpg': 'jpg',
  '.jpeg': 'jpg',
  '.gif': 'gif',
};
const maxImageBytes = 15 * 1024 * 1024;

export async function loadImage(root: string, path: string, attachments: string[] = []): Promise<MediaImage> {
  const file = await resolveReadablePath({ root, attachments: () => attachments }, path);
  const ext = imageTypes[extname(file).toLowerCase()];
  if (!ext) throw new Error(`Not a supported image (png / jpg / gif): ${path}`);
  if ((await stat(file)).size > maxImageBytes) throw new Error(`Image too large (max 15 MB): ${path}`);
  const data = await readFile(file);
  const picture = await upright(data).catch(() => ({ data, width: 800, height: 600 }));
  return { ...picture, ext, mime: ext === 'jpg' ? 'image/jpeg' : `image/${ext}` };
}

/** Phones store a photo sideways with a note on how to turn it, which office programs don't all read. */
async function upright(data: Buffer) {
  const { default: sharp } = await import('sharp');
  const { autoOrient: size, orientation = 1 } = await sharp(data).metadata();
  return { data: orientation === 1 ? data : await sharp(data).autoOrient().toBuffer(), ...size };
}
