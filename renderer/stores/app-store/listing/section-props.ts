import { useEffect } from 'react';
import type { AppStoreState } from '../../../../shared/records/publishing/app-store-release.ts';
import { blockersOfSection, type ListingSection } from '../../release/app-store/listing-sections.ts';
import type { ReleaseT } from '../../release/release-words.ts';
import { cloudWord } from '../../release/release-words.ts';
import type { LiveDraft } from './state/use-release-draft.ts';

/** A section's edits that are still to be saved; `run` answers whether they now are. */
interface PendingSave {
  disabled: boolean;
  run(): Promise<boolean | undefined>;
}

/** By the title of their section. */
export type PendingSaves = Map<string, PendingSave>;

export interface SectionProps {
  projectId: string;
  s: AppStoreState;
  draft: LiveDraft;
  pending: PendingSaves;
  locked: boolean;
  /** Something was saved. */
  onDone(): unknown;
}

export interface AutoFillProps {
  /** Each new number but 0 starts the section's fill. */
  trigger: number;
  /** The fill replaces what is there already. */
  rewrite: boolean;
  onAutoEnd(): void;
}

export const missingOfSection = (
  t: ReleaseT,
  section: ListingSection,
  { blockers }: AppStoreState,
): string[] => blockersOfSection(section, blockers).map((field) => cloudWord(t, 'iosr.field', field));

/** Lets the submission save a section's edits first. */
export function usePendingSave(
  pending: PendingSaves | undefined,
  title: string,
  save: PendingSave | undefined,
): void {
  useEffect(() => {
    if (!pending || !save) return;
    pending.set(title, save);
    return () => void pending.delete(title);
  });
}
