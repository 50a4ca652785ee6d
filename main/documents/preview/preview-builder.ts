/** A program of its own: sends the look of one document to its parent and ends. */
import { readFile } from 'node:fs/promises';
import { serveParent } from '../../../common/processes/run-apart.ts';
import { documentLook } from './document-look.ts';

export const lookOfFile = async ({ file, ext }: { file: string; ext: string }) =>
  documentLook(await readFile(file), ext);

serveParent(lookOfFile);
