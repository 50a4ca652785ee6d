import { fieldOf } from '../../../shared/as-object.ts';
import { serviceHosts } from '../../settings/service-hosts.ts';
import { type GitTarget, githubSlug } from './address.ts';

/**
 * Whether a refused push with workflow files has failed for want of a right to write those, which only GitHub asks for.
 * It says so, but the git library keeps that to itself: so it is asked for what else can have been the reason.
 */
export async function lacksWorkflowRight({ url, branch, token }: GitTarget): Promise<boolean> {
  const repo = githubSlug(url);
  if (!repo) return false;
  const asked = `${serviceHosts.githubApi}/repos/${repo}/branches/${encodeURIComponent(branch)}`;
  try {
    const answer = await fetch(asked, {
      headers: { 'User-Agent': 'Tova-Desktop', ...(token && { Authorization: `Bearer ${token}` }) },
      signal: AbortSignal.timeout(6_000),
    });
    // Only the older kind of token tells its rights.
    const rights = answer.headers.get('x-oauth-scopes')?.split(', ') ?? [];
    return !rights.includes('workflow') && fieldOf(await answer.json(), 'protected') !== true;
  } catch {
    return true;
  }
}
