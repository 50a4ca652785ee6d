import { pinyin } from 'pinyin-pro';
import type { EndpointMode } from '../records/project.ts';

const reservedSlugs: ReadonlySet<string> = new Set([
  'www',
  'api',
  'app',
  'admin',
  'cloud',
  'tova',
  'velmora',
  'static',
  'cdn',
  'mail',
  'auth',
]);

/** Windows can't have folders of these names. */
const deviceName = /^(con|prn|aux|nul|com\d|lpt\d)$/;

const longest = 40;
const shortest = 3;
const randomHexSuffix = () =>
  Math.floor(Math.random() * 16 ** 6)
    .toString(16)
    .padStart(6, '0');

/** A name in plain letters, Chinese written as it sounds; empty when too little is left of it. */
export function slugFromName(name: string): string {
  const spoken = name.replace(/\p{Script=Han}+/gu, (han) => `-${spell(han)}-`);
  const words = spoken
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');
  const slug = shorten(words);
  return slug.length < shortest ? '' : slug;
}

/** A name that always does for a folder and an address. */
export function makeSlug(name: string, mode: EndpointMode = 'web'): string {
  const slug = slugFromName(name);
  if (!slug) return `${mode === 'web' ? 'site' : mode}-${randomHexSuffix()}`;
  return reservedSlugs.has(slug) || deviceName.test(slug) ? `${slug}-${randomHexSuffix()}` : slug;
}

/** What follows the name in a slug that was taken, or would have been misleading. */
const ending = /^(-\d+|-[0-9a-f]{6})?$/;

/** The name in a product's address, unless a person types one: `slug` while that fits the product's name. */
export function slugFitting(name: string, slug: string): string {
  const fromName = slugFromName(name);
  const fits = slug.startsWith(fromName) && ending.test(slug.slice(fromName.length));
  return !fromName || fits ? slug : makeSlug(name);
}

const spell = (han: string) => pinyin(han, { toneType: 'none', v: true, type: 'array' }).join('');

/** Cut between two words where that leaves enough. */
function shorten(words: string): string {
  if (words.length <= longest) return words;
  const cut = words.slice(0, longest);
  const end = cut.lastIndexOf('-');
  return (end >= shortest ? cut.slice(0, end) : cut).replace(/-+$/, '');
}
