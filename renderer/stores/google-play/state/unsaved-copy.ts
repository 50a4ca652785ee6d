import { fieldOf, isJsonObject } from '../../../../shared/as-object.ts';
import type { ReleaseDraft } from '../../../../shared/records/publishing/release-workflow.ts';
import { readUnsavedWords, writeUnsavedWords } from '../../../release/draft/unsaved-words.ts';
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
  const stored = readUnsavedWords(keyOf(projectId));
  return isCopy(stored) ? stored : undefined;
}

/** The copy's edits, without a reviewer's account that the cloud has already: only there is its password. */
export function editsOfCopy({ draft, base, testerText }: UnsavedCopy, stored: ReleaseDraft): Edits {
  const arrived =
    draft.content.reviewLogin && draft.content.reviewLogin.username === stored.content.reviewLogin?.username;
  if (!arrived) return { draft, testerText };
  return {
    draft: { ...draft, content: { ...draft.content, reviewLogin: base.content.reviewLogin } },
    testerText,
  };
}

export const writeUnsavedCopy = (projectId: string, copy: UnsavedCopy | undefined): void =>
  writeUnsavedWords(keyOf(projectId), copy);
