import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { readIfThere } from '../../../common/files/read-if-there.ts';
import { replaceFile } from '../../../common/files/writing/replace-file.ts';
import { textOrNull } from '../../../common/formats/json-shape.ts';
import { parseObject } from '../../../common/formats/json-text.ts';
import { fieldOf, isJsonObject } from '../../../shared/as-object.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { FixRequest } from '../../../shared/records/publishing/publish-board.ts';
import type { ConfigSnapshot } from './config-snapshot.ts';

export type GuardedProject = Pick<ProjectRecord, 'id' | 'dir'>;

export interface ProjectState {
  head: string | null;
  snap: ConfigSnapshot;
}

/** How a fix turn left the project. */
export interface TurnEnd extends ProjectState {
  /** The turn's commit, when it is the only one and so can be undone as a whole. */
  turn: string | null;
}

/** The project as it was when a build fix was asked for. */
export interface FixGuardRecord extends ProjectState {
  at: string;
  item: FixRequest;
  end?: TurnEnd;
}

const pathOf = ({ dir }: GuardedProject) => join(dir, '.velmora', 'fix-guard.json');

/** Memory goes before the file, which lies where the guarded turn could reach it. */
export class GuardRecords {
  readonly #known = new Map<string, FixGuardRecord>();

  async read(project: GuardedProject): Promise<FixGuardRecord | null> {
    const known = this.#known.get(project.id);
    if (known) return known;
    const text = await readIfThere(pathOf(project));
    return text === undefined ? null : parseRecord(text);
  }

  async save(project: GuardedProject, record: FixGuardRecord): Promise<void> {
    await replaceFile(pathOf(project), JSON.stringify(record));
    this.#known.set(project.id, record);
  }

  async clear(project: GuardedProject): Promise<void> {
    await rm(pathOf(project), { force: true });
    this.#known.delete(project.id);
  }
}

const isRequest = (value: unknown): value is FixRequest => typeof fieldOf(value, 'id') === 'string';

function stateOf(value: unknown): ProjectState {
  const text = (name: keyof ConfigSnapshot) => textOrNull(fieldOf(fieldOf(value, 'snap'), name));
  return {
    head: textOrNull(fieldOf(value, 'head')),
    snap: { pkg: text('pkg'), app: text('app'), eas: text('eas') },
  };
}

function parseRecord(text: string): FixGuardRecord {
  const stored = parseObject(text);
  const { at, item, snap, end } = stored ?? {};
  if (typeof at !== 'string' || !isRequest(item) || !isJsonObject(snap))
    throw new Error('fix-guard.json is malformed');
  return {
    at,
    item,
    ...stateOf(stored),
    ...(isJsonObject(end) && { end: { ...stateOf(end), turn: textOrNull(end.turn) } }),
  };
}
