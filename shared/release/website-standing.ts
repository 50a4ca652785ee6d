/**
 * Where a website stands with its visitors, which says what comes next: a draft goes live, what has changed goes live
 * again, what is live is looked at, and one that is live in another account is updated from there.
 */
export type WebsiteStanding = 'draft' | 'elsewhere' | 'changed' | 'live';

interface WebsiteFacts {
  isOnline: boolean;
  /** The product has changed since. */
  isChanged?: boolean;
  /** It went live from this computer in another account. */
  isElsewhere?: boolean;
}

export function websiteStanding({ isOnline, isChanged, isElsewhere }: WebsiteFacts): WebsiteStanding {
  if (isOnline) return isChanged ? 'changed' : 'live';
  return isElsewhere ? 'elsewhere' : 'draft';
}
