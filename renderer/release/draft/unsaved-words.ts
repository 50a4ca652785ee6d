import { writeStored } from '../../ui/hooks/stored.ts';
import { readCached, writeCached } from '../caches/cached.ts';

const form = { field: 'v', longest: Infinity, validMs: Infinity };

/** Typed words of an earlier start. Unlike a cache they don't go stale: a closed test alone keeps people away for two weeks. */
export const readUnsavedWords = (key: string): unknown => readCached(key, form);

/** Keeps them for the next start, however long they are and without passwords; undefined forgets them. */
export function writeUnsavedWords(key: string, words: object | undefined): void {
  if (words) writeCached(key, words, form);
  else writeStored(key, null);
}
