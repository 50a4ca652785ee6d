import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { portNotes } from './port-notes.cjs';

test('a server is found again after a watcher has killed it and started it at another port', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'tova-ports-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const notes = portNotes({ TOVA_DOOR_PORTS: folder, TOVA_DOOR_START: '4300', TOVA_DOOR_USUAL: '3000' });
  for (const at of [45_001, 61_001, 38_001]) {
    notes.add(5000, at);
    expect([notes.portMeant('5000'), notes.opened()]).toEqual([String(at), [String(at)]]);
  }
  expect(notes.portMeant('3000')).toBe('4300');
});
