import { githubHost } from './repo-url.ts';

/** A host's pages for finding a repository, creating one, and making an access token. */
export interface RepoHostLinks {
  gitlab: boolean;
  list: string;
  create: string;
  token: string;
}

/** GitHub's, unless the host is a GitLab. */
export function repoHostLinks(host?: string | null): RepoHostLinks {
  if (host && /gitlab/i.test(host))
    return {
      gitlab: true,
      list: `https://${host}/dashboard/projects`,
      create: `https://${host}/projects/new`,
      token: `https://${host}/-/user_settings/personal_access_tokens?name=Tova&scopes=read_repository,write_repository`,
    };
  return {
    gitlab: false,
    list: `https://${githubHost}/`,
    create: `https://${githubHost}/new`,
    token: `https://${githubHost}/settings/personal-access-tokens/new?name=Tova&contents=write`,
  };
}
