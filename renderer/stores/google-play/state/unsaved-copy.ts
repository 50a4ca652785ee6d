import { fieldOf, isJsonObject } from '../../../../shared/as-object.ts';
import type { ReleaseDraft } from '../../../../shared/records/release-workflow.ts';
import { writeStored } from '../../../common/hooks/stored.ts';
import { readCached, writeCached } from '../../../publishing/caches/cached.ts';
import type { Edits } from './wizard-state.ts';

/**
 * Edits that haven't reached the cloud, for the next start. Both drafts lack the reviewer's password, so only
 * what differs between them is ever used.
 */
export interface UnsavedCopy extends Edits {
  base: ReleaseDraft;
  revision: number;
}

const keyOf = (projectId: string) => `tova.releaseUnsaved.${projectId}`;

const isDraft = (stored: unknown) =>
  ['listing', 'content'].every((part) => isJsonObject(fieldOf(stored, part))) &&
  Array.isArray(fieldOf(stored, 'testers'));

const isCopy = (stored: unknown): stored is UnsavedCopy =>
  isDraft(fieldOf(stored, 'base')) &&
  isDraft(fieldOf(stored, 'draft')) &&
  typeof fieldOf(stored, 'testerText') === 'string' &&
  typeof fieldOf(stored, 'revision') === 'number';

export function readUnsavedCopy(projectId: string): UnsavedCopy | undefined {
  const stored = readCached(keyOf(projectId));
  return isCopy(stored) ? stored : undefined;
}

export function writeUnsavedCopy(projectId: string, copy: UnsavedCopy | undefined): void {
  if (copy) writeCached(keyOf(projectId), copy);
  else writeStored(keyOf(projectId), null);
}
