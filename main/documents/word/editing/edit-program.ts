/** A program of its own: changes one Word file, sends the new bytes to its parent and ends. */
import { readFile } from 'node:fs/promises';
import { serveParent } from '../../../../common/processes/run-apart.ts';
import type { MediaMap } from '../../media/load-media.ts';
import { editDocx, type WordEdit } from './edit-docx.ts';

export const editFile = async ({ file, ops, media }: { file: string; ops: WordEdit[]; media: MediaMap }) =>
  editDocx(await readFile(file), ops, media);

serveParent(editFile);
