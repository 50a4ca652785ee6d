import { submitBlockers } from '../../../../../shared/release/app-store-stage.ts';
import { blockersOfSection, type ListingSection, listingSections, type Section } from './listing-sections.ts';

const isBlocked = (section: Section, blockers: readonly string[]) =>
  blockersOfSection(section, blockers).length > 0;

/** A listing that lacks nothing but what is new has its words rewritten; any other is filled where something is missing. */
export function fillPlan(blockers: readonly string[]): { sections: ListingSection[]; rewrite: boolean } {
  const rewrite = submitBlockers(blockers).every((field) => field === 'whatsNew');
  const sections = listingSections.filter(
    (section) => section === 'text' || (section === 'info' && rewrite) || isBlocked(section, blockers),
  );
  return { sections, rewrite };
}

export const sectionsLeft = (blockers: readonly string[]): Section[] =>
  (['whatsNew', ...listingSections] as const).filter((section) => isBlocked(section, blockers));
