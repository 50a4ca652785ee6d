export const mainBranch = 'main';
export const originRemote = 'origin';

export const localRef = (branch: string): string => `refs/heads/${branch}`;
/** Where the repository's branch stood when it was last fetched. */
export const remoteRef = (branch: string): string => `refs/remotes/${originRemote}/${branch}`;

const fixPrefix = 'tova/fix-';

export const isFixBranch = (branch: string): boolean => branch.startsWith(fixPrefix);

const dashed = (text: string, longest: number) =>
  text
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, longest);

export function fixBranchName(date: Date, title: string): string {
  const day = date.getFullYear() * 10_000 + (date.getMonth() + 1) * 100 + date.getDate();
  return `${fixPrefix}${day}-${dashed(title, 40).replace(/-$/, '') || 'change'}`;
}

/** The person's own branch in a repository that several share. */
export const workBranchName = (email = ''): string =>
  `tova/${dashed(email.split('@')[0] ?? '', 30) || 'work'}`;
