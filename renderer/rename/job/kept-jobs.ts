import { asObject, fieldOf } from '../../../shared/as-object.ts';
import { readStoredJson, writeStored } from '../../ui/hooks/stored.ts';
import { makeStore, patch, useStore } from '../../ui/store.ts';
import type { RenameJob } from './rename-job.ts';

const keyOf = (projectId: string) => `tova.rename.${projectId}`;

const isJob = (stored: unknown): stored is RenameJob =>
  Boolean(fieldOf(stored, 'store')) &&
  typeof fieldOf(stored, 'short') === 'string' &&
  Array.isArray(fieldOf(stored, 'from')) &&
  Array.isArray(fieldOf(stored, 'changes'));

/** A step that was running when the page ended runs again. */
function loadRenameJob(projectId: string): RenameJob | undefined {
  const stored = readStoredJson(keyOf(projectId));
  if (!isJob(stored)) return undefined;
  const ended = Object.entries(asObject(stored.st) ? stored.st : {}).filter(([, step]) => step?.s !== 'run');
  return { ...stored, st: Object.fromEntries(ended) };
}

/** The renames that have begun. They live outside the dialog, so a new one finds a step that still runs. */
const jobs = makeStore<Readonly<Record<string, RenameJob | undefined>>>({});
const loaded = new Map<string, RenameJob | undefined>();

export function begunRenameJob(projectId: string): RenameJob | undefined {
  if (Object.hasOwn(jobs.get(), projectId)) return jobs.get()[projectId];
  if (!loaded.has(projectId)) loaded.set(projectId, loadRenameJob(projectId));
  return loaded.get(projectId);
}

export const useBegunRenameJob = (projectId: string) => useStore(jobs, () => begunRenameJob(projectId));

export function saveRenameJob(projectId: string, job: RenameJob | undefined): void {
  writeStored(keyOf(projectId), job ? JSON.stringify(job) : null);
  patch(jobs, { [projectId]: job });
}
