import { readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { pathInside } from '../../../common/files/path-inside.ts';
import { escapeXml } from '../../../common/formats/xml-text.ts';
import { fieldOf } from '../../../shared/as-object.ts';
import type { HiddenPages } from '../../documents/doc-tool-context.ts';
import { onLockedPage } from '../../documents/render/locked-page.ts';
import { readAppJson } from '../../projects/records/app-json.ts';
import { pngAddress } from './album.ts';

const size = { width: 1024, height: 500 };
const usualIcons = ['assets/images/icon.png', 'assets/icon.png', 'public/icon.png', 'src/app/icon.png'];
const palette = [
  '#0f172a, #1d4ed8',
  '#111827, #7c3aed',
  '#052e16, #16a34a',
  '#1c1917, #ea580c',
  '#0c4a6e, #0891b2',
  '#3b0764, #db2777',
];

export async function readAppIconDataUrl(dir: string, appRoot = '.'): Promise<string | null> {
  const base = (await pathInside(dir, appRoot)) ?? dir;
  const named = fieldOf((await readAppJson(base))?.expo, 'icon');
  const candidates = typeof named === 'string' && /\.png$/i.test(named) ? [named, ...usualIcons] : usualIcons;
  for (const candidate of candidates) {
    // The picture goes to a store, so no link may lead to a file outside the project.
    const path = await pathInside(dir, join(base, candidate));
    if (path && (await stat(path).catch(() => undefined))?.isFile()) return pngAddress(await readFile(path));
  }
  return null;
}

export function buildFeatureGraphicHtml(title: string, tagline: string, icon: string | null): string {
  const characters = [...title];
  const hash = characters.reduce((sum, character) => (sum * 31 + character.charCodeAt(0)) >>> 0, 0);
  const titleSize = characters.length > 14 ? 54 : characters.length > 8 ? 66 : 80;
  return `<!doctype html><meta charset="utf-8"><style>
  body { box-sizing: border-box; width: ${size.width}px; height: ${size.height}px; margin: 0; padding: 0 80px;
    display: flex; align-items: center; gap: 56px; overflow: hidden; color: #fff;
    background: linear-gradient(135deg, ${palette[hash % palette.length]});
    font-family: system-ui, "PingFang SC", "Noto Sans", sans-serif }
  figure { flex: none; width: 240px; height: 240px; margin: 0; display: grid; place-items: center; overflow: hidden;
    border-radius: 56px; background: #ffffff1f; box-shadow: 0 24px 60px #0005; font-size: 120px; font-weight: 700 }
  img { width: 240px; height: 240px; object-fit: cover }
  div { min-width: 0 }
  h1 { margin: 0; font-size: ${titleSize}px; font-weight: 800; letter-spacing: -0.02em; line-height: 1.1;
    overflow-wrap: anywhere }
  p { margin: 18px 0 0; max-height: 2lh; overflow: hidden; font-size: 30px; line-height: 1.35; opacity: 0.9 }
</style>
<figure>${icon ? `<img src="${escapeXml(icon)}" alt="">` : escapeXml(characters[0] ?? '')}</figure>
<div><h1>${escapeXml(title)}</h1>${tagline && `<p>${escapeXml(tagline)}</p>`}</div>`;
}

export async function renderFeatureGraphic(windows: HiddenPages, html: string): Promise<string> {
  const png = await onLockedPage(windows, html, size, (page) => page.capture());
  if (!png) throw new Error('The picture could not be drawn');
  return pngAddress(png);
}
