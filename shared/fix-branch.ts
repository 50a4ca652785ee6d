const fixPrefix = 'tova/fix-';

export const isFixBranch = (branch: string): boolean => branch.startsWith(fixPrefix);

/** A text as a part of a branch's name. */
export const dashed = (text: string, longest: number): string =>
  text
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, longest);

const fixName = (id: string) => dashed(id, 40).replace(/-$/, '') || 'change';

export function fixBranchName(date: Date, id: string): string {
  const day = date.getFullYear() * 10_000 + (date.getMonth() + 1) * 100 + date.getDate();
  return `${fixPrefix}${day}-${fixName(id)}`;
}

export function isBranchOfFix(branch: string, id: string): boolean {
  const name = branch.replace(/^tova\/fix-\d{8}-/, '');
  // A second try on the same day is numbered.
  return [name, name.replace(/-\d+$/, '')].includes(fixName(id));
}
