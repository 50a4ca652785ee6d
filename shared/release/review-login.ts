import type { ReleaseContent } from '../records/publishing/release-workflow.ts';

/** The app has a sign-in, and its reviewers no whole account for it. */
export const lacksReviewLogin = ({ login, reviewLogin }: Partial<ReleaseContent>): boolean =>
  login === 'yes' && !(reviewLogin?.username.trim() && reviewLogin.password);
