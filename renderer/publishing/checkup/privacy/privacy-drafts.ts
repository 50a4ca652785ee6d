import { fieldOf } from '../../../../shared/as-object.ts';
import { readStoredJson, writeStored } from '../../../ui/hooks/stored.ts';
import { makeStore, patch, useStore } from '../../../ui/store.ts';

export interface PrivacyDraft {
  text: string;
  /** Whom the policy names as its contact. */
  email: string;
}

interface Held {
  draft: PrivacyDraft | null;
  /** Its dialog is open, or opens as soon as its row is drawn. */
  open: boolean;
}

const keyOf = (projectId: string) => `tova.privacyDraft.${projectId}`;
const held = makeStore<Readonly<Record<string, Held | undefined>>>({});

function restorePrivacyDraft(projectId: string): PrivacyDraft | null {
  const stored = readStoredJson(keyOf(projectId));
  const [text, email] = [fieldOf(stored, 'text'), fieldOf(stored, 'email')];
  return typeof text === 'string' && text ? { text, email: typeof email === 'string' ? email : '' } : null;
}

/** A draft and its edits outlive the application, until null drops them. */
export function savePrivacyDraft(projectId: string, draft: PrivacyDraft | null, open = false): void {
  writeStored(keyOf(projectId), draft && JSON.stringify(draft));
  patch(held, { [projectId]: { draft, open } });
}

export const usePrivacyDraft = (projectId: string): Held =>
  useStore(held, (all) => all[projectId]) ?? { draft: restorePrivacyDraft(projectId), open: false };
