/** A program of its own: sends the words of one document to its parent and ends. */
import { readFile } from 'node:fs/promises';
import { serveParent } from '../../../common/processes/run-apart.ts';
import { bufferToText, type DocKind } from './buffer-to-text.ts';

const longestAnswer = 1_000_000;

export async function readText({ path, kind }: { path: string; kind: DocKind }): Promise<string> {
  return (await bufferToText(await readFile(path), kind)).slice(0, longestAnswer);
}

serveParent(readText);
