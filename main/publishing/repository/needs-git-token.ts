import { GitError } from '../../git/remote/git-error.ts';

export const needsGitToken = (error: unknown): boolean =>
  error instanceof GitError &&
  (error.code === 'auth' || (error.code === 'notfound' && error.reason === 'no-token'));
