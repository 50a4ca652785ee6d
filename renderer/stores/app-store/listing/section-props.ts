import type { AppStoreState } from '../../../../shared/records/publishing/app-store-release.ts';
import type { ReleaseT } from '../../pieces/release-words.ts';
import { cloudWord } from '../../pieces/release-words.ts';
import { blockersOfSection, type ListingSection } from './rules/listing-sections.ts';
import type { LiveDraft } from './state/use-release-draft.ts';

export interface SectionProps {
  draft: LiveDraft;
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
