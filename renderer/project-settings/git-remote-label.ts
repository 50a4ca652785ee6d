import { lastingAddress } from '../../shared/lasting-address.ts';
import type { ProjectGitLink } from '../../shared/records/project.ts';

const hostNames = new Map([
  ['github', 'GitHub'],
  ['gitlab', 'GitLab'],
  ['gitee', 'Gitee'],
  ['bitbucket', 'Bitbucket'],
]);

/** "GitHub · site" for a repository's address; anything else stays as it is. */
export function gitRemoteLabel(url: string): string {
  const [, host, name] = /^(?:https?:\/\/|git@)([^/:]+)[/:](?:.*\/)?([^/]+?)(?:\.git)?\/?$/.exec(url) ?? [];
  if (!host) return url;
  const [word = ''] = host.replace(/^www\./, '').split('.');
  return `${hostNames.get(word) ?? host} · ${name}`;
}

/** The repository is hosted by another cloud than the one that the person is signed in to. */
export const isOfOtherCloud = (link: ProjectGitLink | undefined, cloudUrl: string | undefined): boolean =>
  Boolean(
    link?.managed && link.cloud && cloudUrl && lastingAddress(link.cloud.url) !== lastingAddress(cloudUrl),
  );
