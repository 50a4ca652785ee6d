import { git } from '../../../shared/bridge/areas/git.ts';
import { invalidRequestError } from '../../operations/errors.ts';
import type { RegisterHandler } from '../../operations/registry.ts';
import { serviceHosts } from '../../settings/service-hosts.ts';
import type { GithubAccount } from './account.ts';

/** How our GitHub App is registered there. */
export interface GithubApp {
  githubClientId: string;
  githubInstallPage: string;
}

/** Without these settings no account can be connected, and repositories are reached with a token. */
export function readGithubApp(env = process.env): GithubApp | undefined {
  const { TOVA_GITHUB_CLIENT_ID: githubClientId, TOVA_GITHUB_APP: slug } = env;
  if (!githubClientId) return undefined;
  const page = slug
    ? `/apps/${encodeURIComponent(slug)}/installations/select_target`
    : '/settings/installations';
  return { githubClientId, githubInstallPage: serviceHosts.github + page };
}

export interface GithubOperations {
  handle: RegisterHandler;
  account: GithubAccount;
  app?: GithubApp;
  openUrl(url: string): Promise<unknown>;
}

export function registerGithubHandlers({ handle, account, app, openUrl }: GithubOperations): void {
  handle(git.githubState, () => account.state());
  handle(git.githubStart, () => account.start());
  handle(git.githubCancel, () => {
    account.cancel();
    return account.state();
  });
  handle(git.githubDisconnect, async () => {
    await account.disconnect();
    return account.state();
  });
  handle(git.githubRepos, () => account.repos());
  handle(git.githubOpenInstall, async () => {
    if (!app) throw invalidRequestError();
    await openUrl(app.githubInstallPage);
  });
}
