import { objectsOf } from '../../../common/formats/json-shape.ts';
import { isJsonObject, textOrEmpty } from '../../../shared/as-object.ts';
import type { GithubRepo } from '../../../shared/bridge/areas/git.ts';
import { serviceHosts } from '../../settings/service-hosts.ts';

export interface DeviceCode {
  deviceCode: string;
  userCode: string;
  uri: string;
  /** In seconds, as `interval` is. */
  expiresIn: number;
  interval: number;
}

export type DeviceAnswer =
  { token: string } | { wait: 'pending' | 'slow_down' } | { fail: 'denied' | 'expired' };

const githubFormHeaders = { Accept: 'application/json', 'Content-Type': 'application/x-www-form-urlencoded' };
const githubApiHeaders = (token: string) => ({
  Accept: 'application/vnd.github+json',
  Authorization: `Bearer ${token}`,
  'X-GitHub-Api-Version': '2022-11-28',
  'User-Agent': 'Tova-Desktop',
});

const secondsOf = (value: unknown, usual: number) => (typeof value === 'number' && value > 0 ? value : usual);

async function ask(url: string, init: RequestInit, limitMs: number) {
  const answer = await fetch(url, { ...init, signal: AbortSignal.timeout(limitMs) });
  const body: unknown = await answer.json().catch(() => undefined);
  return { status: answer.status, ok: answer.ok && isJsonObject(body), body: isJsonObject(body) ? body : {} };
}

const postForm = (path: string, fields: Record<string, string>) =>
  ask(
    serviceHosts.github + path,
    { method: 'POST', headers: githubFormHeaders, body: new URLSearchParams(fields) },
    10_000,
  );

async function read(path: string, token: string, name: string, limitMs: number) {
  const { ok, status, body } = await ask(
    serviceHosts.githubApi + path,
    { headers: githubApiHeaders(token) },
    limitMs,
  );
  if (!ok) throw new Error(`${name} ${status}`);
  return body;
}

export async function requestDeviceCode(clientId: string): Promise<DeviceCode> {
  const { ok, status, body } = await postForm('/login/device/code', { client_id: clientId });
  const [deviceCode, userCode] = [textOrEmpty(body.device_code), textOrEmpty(body.user_code)];
  if (!ok || !deviceCode || !userCode) throw new Error(`device code ${status}`);
  return {
    deviceCode,
    userCode,
    uri: textOrEmpty(body.verification_uri) || `${serviceHosts.github}/login/device`,
    expiresIn: secondsOf(body.expires_in, 900),
    interval: secondsOf(body.interval, 5),
  };
}

const deviceErrors = new Map<unknown, DeviceAnswer>([
  ['authorization_pending', { wait: 'pending' }],
  ['slow_down', { wait: 'slow_down' }],
  ['access_denied', { fail: 'denied' }],
  ['expired_token', { fail: 'expired' }],
]);

export async function pollDeviceToken(clientId: string, deviceCode: string): Promise<DeviceAnswer> {
  const { status, body } = await postForm('/login/oauth/access_token', {
    client_id: clientId,
    device_code: deviceCode,
    grant_type: 'urn:ietf:params:oauth:grant-type:device_code',
  });
  const token = textOrEmpty(body.access_token);
  const answer = token ? { token } : deviceErrors.get(body.error);
  if (!answer) throw new Error(`device token ${status} ${textOrEmpty(body.error)}`);
  return answer;
}

export async function fetchGithubUser(token: string): Promise<{ login: string; avatarUrl: string }> {
  const user = await read('/user', token, 'user', 10_000);
  return { login: textOrEmpty(user.login), avatarUrl: textOrEmpty(user.avatar_url) };
}

/** The repositories that the person has opened to our GitHub App, the latest push first. */
export async function listInstallationRepos(token: string): Promise<GithubRepo[]> {
  const page = (path: string) => read(`/user/installations${path}?per_page=100`, token, 'github', 15_000);
  const repos: GithubRepo[] = [];
  for (const { id } of objectsOf((await page('')).installations)) {
    for (const repo of objectsOf((await page(`/${Number(id)}/repositories`)).repositories)) {
      repos.push({
        fullName: textOrEmpty(repo.full_name),
        private: repo.private === true,
        defaultBranch: textOrEmpty(repo.default_branch),
        url: textOrEmpty(repo.html_url),
        pushedAt: textOrEmpty(repo.pushed_at) || undefined,
      });
    }
  }
  return repos.sort((a, b) => (b.pushedAt ?? '').localeCompare(a.pushedAt ?? ''));
}
