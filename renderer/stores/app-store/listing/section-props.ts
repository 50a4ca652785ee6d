import type { AppStoreState } from '../../../../shared/records/publishing/app-store-release.ts';
import { blockersOfSection, type ListingSection } from '../../../release/app-store/listing-sections.ts';
import type { ReleaseT } from '../../../release/release-words.ts';
import { cloudWord } from '../../../release/release-words.ts';
import type { LiveDraft } from './state/use-release-draft.ts';

export interface SectionProps {
  projectId: string;
  s: AppStoreState;
  draft: LiveDraft;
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
