/** A program of its own: changes one workbook, sends the new bytes to its parent and ends. */
import { readFile } from 'node:fs/promises';
import { serveParent } from '../../../../common/processes/run-apart.ts';
import { editWorkbook, type WorkbookOp } from './edit-workbook.ts';

export const editFile = async ({ file, ops }: { file: string; ops: WorkbookOp[] }) =>
  editWorkbook(await readFile(file), ops);

serveParent(editFile);
