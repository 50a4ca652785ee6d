import { useLayoutEffect } from 'react';
import type { AppStoreState } from '../../../../shared/records/publishing/app-store-release.ts';
import type { ReleaseT } from '../../pieces/release-words.ts';
import { cloudWord } from '../../pieces/release-words.ts';
import { blockersOfSection, type ListingSection, type Section } from './rules/listing-sections.ts';
import type { LiveDraft } from './state/use-release-draft.ts';

/** How each section fills itself. With `rewrite` it replaces what is there already. None fails. */
export type Fills = Partial<Record<ListingSection, (rewrite: boolean) => Promise<unknown>>>;

export interface SectionProps {
  draft: LiveDraft;
  fills: Fills;
}

/** Offers a section's fill, as of the last drawing, to the step's one button. */
export function useFill(fills: Fills, section: ListingSection, fill: Fills[ListingSection]): void {
  useLayoutEffect(() => {
    fills[section] = fill;
  });
}

export const missingOfSection = (t: ReleaseT, section: Section, { blockers }: AppStoreState): string[] =>
  blockersOfSection(section, blockers).map((field) => cloudWord(t, 'iosr.field', field));
