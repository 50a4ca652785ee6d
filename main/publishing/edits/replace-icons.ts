import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { replaceFile } from '../../../common/files/writing/replace-file.ts';
import { asObject, fieldOf } from '../../../shared/as-object.ts';
import { pngFacts } from '../../../shared/png-facts.ts';
import type { IconImages } from '../../../shared/records/project-files.ts';
import { safeProjectPath } from '../../files/project-path.ts';
import { appSettingsOf, editAppJson } from '../../projects/records/app-json.ts';
import { PublishError } from '../errors.ts';

const largestIcon = 5 * 1024 * 1024;

const isPng = (data: unknown) =>
  data instanceof Uint8Array && data.length > 100 && data.length <= largestIcon && pngFacts(data) !== null;

const pngPath = (value: unknown) =>
  typeof value === 'string' && /\.png$/i.test(value) ? value.replace(/^\.\//, '') : undefined;

/** The stores refuse an icon with an alpha channel, even when nothing in it is transparent. */
async function encodeRgbPng(png: Uint8Array): Promise<Uint8Array> {
  const { default: sharp } = await import('sharp');
  try {
    return await sharp(png).toColourspace('srgb').removeAlpha().png({ compressionLevel: 9 }).toBuffer();
  } catch {
    throw new PublishError('pubb.icon.unreadable');
  }
}

/** Nothing is written unless both pictures are good and every path stays in the project. */
export async function replaceAppIcons(
  dir: string,
  { icon, foreground, backgroundColor }: IconImages,
): Promise<{ paths: string[] }> {
  if (!isPng(icon) || !isPng(foreground)) throw new PublishError('pubb.icon.notPng');
  if (!/^#[\da-f]{6}$/i.test(backgroundColor)) throw new PublishError('pubb.icon.badColor');
  const settings = appSettingsOf(JSON.parse(await readFile(join(dir, 'app.json'), 'utf8')));
  const adaptiveIcon = fieldOf(settings.android, 'adaptiveIcon');
  const iconPath = pngPath(settings.icon) ?? 'assets/images/icon.png';
  const foregroundPath =
    pngPath(fieldOf(adaptiveIcon, 'foregroundImage')) ?? 'assets/images/android-icon-foreground.png';
  const paths = [...new Set([iconPath, foregroundPath, pngPath(fieldOf(settings.ios, 'icon')) ?? iconPath])];

  for (const path of paths) {
    if (!(await safeProjectPath(dir, path))) throw new PublishError('pubb.icon.outside', { path });
  }
  const opaque = await encodeRgbPng(icon);
  for (const path of paths) {
    await replaceFile(join(dir, path), path === foregroundPath && path !== iconPath ? foreground : opaque);
  }
  await editAppJson(dir, (edited) => {
    // The file may have changed while the pictures were encoded.
    const android = asObject(edited.android);
    const { backgroundImage: _replacedByTheColour, ...adaptive } = asObject(android?.adaptiveIcon) ?? {};
    const layers = { foregroundImage: `./${foregroundPath}`, backgroundColor: backgroundColor.toLowerCase() };
    edited.icon = `./${iconPath}`;
    edited.android = { ...android, adaptiveIcon: { ...adaptive, ...layers } };
  });
  return { paths };
}
