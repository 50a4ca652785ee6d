import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { readIfThere } from '../../../common/files/read-if-there.ts';
import { replaceFile } from '../../../common/files/writing/replace-file.ts';
import { parseObject } from '../../../common/formats/json-text.ts';
import { fieldOf } from '../../../shared/as-object.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { FixRequest } from '../../../shared/records/publishing/publish-board.ts';

export type GuardedProject = Pick<ProjectRecord, 'id' | 'dir'>;

/** A build fix that was asked for. How the project's files were before and after it, its versions know. */
export interface FixGuardRecord {
  at: string;
  item: FixRequest;
  /** The newest version before the agent's turn, and after it. */
  head: string;
  end?: string;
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

function parseRecord(text: string): FixGuardRecord {
  const { at, item, head, end } = parseObject(text) ?? {};
  if (typeof at !== 'string' || !isRequest(item) || typeof head !== 'string')
    throw new Error('fix-guard.json is malformed');
  return { at, item, head, ...(typeof end === 'string' && { end }) };
}
