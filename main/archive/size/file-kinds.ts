import { posix } from 'node:path';
import type { OversizeItem } from '../../../shared/records/publishing/publishing.ts';

const setOf = (words: string): ReadonlySet<string> => new Set(words.split(/\s+/));
const endingOf = (path: string) => posix.extname(path).slice(1).toLowerCase();

const kinds: [OversizeItem['kind'], ReadonlySet<string>][] = [
  [
    'media',
    setOf(`png jpg jpeg gif webp avif heic heif bmp tif tiff ico svg mp4 mov m4v webm mkv avi wmv flv mp3 wav aac
      m4a ogg opus flac glb gltf fbx obj usdz ttf otf woff woff2`),
  ],
  ['design', setOf('psd ai sketch fig xd blend indd eps afdesign afphoto kra xcf c4d max ma mb')],
  ['archive', setOf('zip rar 7z tar gz tgz xz bz2 zst dmg iso')],
  ['app', setOf('apk aab ipa exe msi app jar so dylib dll')],
  ['doc', setOf('pdf doc docx xls xlsx ppt pptx key numbers pages md txt')],
  [
    'code',
    setOf(`ts tsx js jsx mjs cjs vue svelte astro html htm css scss sass less py go rs java kt swift m mm h c cc
      cpp rb php sh gradle plist xml yml yaml toml lock env`),
  ],
  ['data', setOf('json csv tsv sqlite sqlite3 db parquet ndjson geojson wasm bin onnx tflite pt h5')],
];

const compressed =
  setOf(`png jpg jpeg gif webp avif heic heif mp4 mov m4v webm mkv avi wmv flv mp3 aac m4a ogg
  opus flac glb woff woff2 zip rar 7z gz tgz xz bz2 zst dmg apk aab ipa jar pdf docx xlsx pptx`);

const sourceLike = setOf(`ts tsx js jsx mjs cjs vue svelte astro html htm css scss sass less mdx json py xml
  plist gradle kt java swift m mm yml yaml toml rb php go rs`);

const essential = setOf(`package.json pnpm-lock.yaml package-lock.json yarn.lock bun.lock bun.lockb app.json
  app.config.js app.config.ts eas.json vercel.json index.html favicon.ico .tovaignore`);

export function kindOf(path: string): OversizeItem['kind'] {
  if (posix.basename(path).startsWith('.')) return 'code';
  return kinds.find(([, endings]) => endings.has(endingOf(path)))?.[0] ?? 'other';
}

export const isCompressed = (path: string): boolean => compressed.has(endingOf(path));

/** Its text may refer to other files. */
export const isSourceLike = (path: string): boolean => sourceLike.has(endingOf(path));

/** No project builds without it, though no code names it. */
export function isEssential(path: string): boolean {
  const name = posix.basename(path);
  return essential.has(name) || /^(tsconfig.*\.json|(next|vite)\.config\.[cm]?[jt]s)$/.test(name);
}
