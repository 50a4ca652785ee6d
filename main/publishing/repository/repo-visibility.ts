import { serviceHosts } from '../../settings/service-hosts.ts';

const ownerAndName = /^[\w-]+\/(?!\.+$)[\w.-]+$/;

/** Whether a repository opens without a token. Only GitHub is asked; to strangers it denies having a private one. */
export async function repoVisibility(host: string, path: string): Promise<'public' | 'private' | 'unknown'> {
  const name = path.replace(/^\/|(\.git)?\/?$/g, '');
  if (host.toLowerCase() !== new URL(serviceHosts.github).host || !ownerAndName.test(name)) return 'unknown';
  try {
    const { status, body } = await fetch(`${serviceHosts.githubApi}/repos/${name}`, {
      headers: { Accept: 'application/json', 'User-Agent': 'Tova-Desktop' },
      signal: AbortSignal.timeout(6_000),
    });
    await body?.cancel();
    if (status === 200) return 'public';
    return status === 404 ? 'private' : 'unknown';
  } catch {
    return 'unknown';
  }
}
