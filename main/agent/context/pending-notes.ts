import { rm } from 'node:fs/promises';
import { resolve } from 'node:path';
import { readIfThere } from '../../../common/files/read-if-there.ts';
import { patiently, replaceFile } from '../../../common/files/writing/replace-file.ts';
import { parseJson } from '../../../common/formats/json-text.ts';
import { makeQueues } from '../../../common/waiting/queue.ts';

const keptNotes = 10;
const inTurn = makeQueues();

const notesPath = (projectDir: string) => resolve(projectDir, '.velmora', 'pending-notes.json');

/** What waits to be told to the project's agent with the next message, the oldest first. */
export async function readPendingNotes(projectDir: string): Promise<string[]> {
  const notes = parseJson((await patiently(() => readIfThere(notesPath(projectDir)))) ?? '');
  return Array.isArray(notes) ? notes.filter((note) => typeof note === 'string') : [];
}

export function addPendingNote(projectDir: string, text: string): Promise<void> {
  const path = notesPath(projectDir);
  return inTurn(path, async () => {
    const notes = [...(await readPendingNotes(projectDir)), text];
    await replaceFile(path, JSON.stringify(notes.slice(-keptNotes)));
  });
}

export function takePendingNotes(projectDir: string): Promise<string[]> {
  const path = notesPath(projectDir);
  return inTurn(path, async () => {
    const notes = await readPendingNotes(projectDir);
    if (notes.length > 0) await rm(path, { force: true });
    return notes;
  });
}
