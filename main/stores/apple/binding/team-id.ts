import { sourceOf } from '../../../../common/source-of.ts';
import { sleep } from '../../../../common/waiting/sleep.ts';
import { fieldOf } from '../../../../shared/as-object.ts';
import type { AppleCredential } from '../../../../shared/records/publishing/store-account.ts';
import { serviceHosts } from '../../../settings/service-hosts.ts';
import { isAppleId, signToken } from '../sign-token.ts';
import type { SiteDriver } from '../site-driver.ts';

type ApiKey = Pick<AppleCredential, 'key_id' | 'issuer_id' | 'p8'>;

/** For App Store Connect's interface. `now` is in seconds. */
const ascToken = ({ key_id, issuer_id, p8 }: ApiKey, now = Math.floor(Date.now() / 1000)): string =>
  signToken(
    p8,
    { kid: key_id, typ: 'JWT' },
    { iss: issuer_id, iat: now, exp: now + 600, aud: 'appstoreconnect-v1' },
  );

/** Every bundle id of a team names the team; a team without any gives null. */
export async function fetchTeamIdFromAsc(
  key: ApiKey,
  pause: (ms: number) => Promise<void> = sleep,
): Promise<string | null> {
  for (let tries = 0; tries < 4; tries++) {
    const answer = await askForTeamId(key).catch(() => undefined);
    if (answer !== undefined) return answer;
    await pause(3000);
  }
  return null;
}

/** `undefined`: not yet. A new key takes a moment to be accepted. */
async function askForTeamId(key: ApiKey): Promise<string | null | undefined> {
  const response = await fetch(
    `${serviceHosts.appStoreConnectApi}/v1/bundleIds?limit=1&fields[bundleIds]=seedId`,
    { headers: { authorization: `Bearer ${ascToken(key)}` }, signal: AbortSignal.timeout(15_000) },
  );
  const body = await response.text();
  if (response.status !== 200) return response.status === 401 ? undefined : null;
  const bundleIds = fieldOf(JSON.parse(body), 'data');
  const seedId = Array.isArray(bundleIds) && fieldOf(fieldOf(bundleIds[0], 'attributes'), 'seedId');
  return isAppleId(seedId) ? seedId : null;
}

export async function ascTeamIdFromPortal(page: SiteDriver): Promise<string | null> {
  const portal = serviceHosts.appleDeveloper;
  // The key is downloaded and can't be had again: without the portal the person is asked.
  const loaded = await page.load(`${portal}/account`).then(
    () => true,
    () => page.window.closed,
  );
  if (!loaded) return null;
  const answer = await page.until(sourceOf(teamIdOnPage, portal), isAppleId, 45_000, 1500);
  return isAppleId(answer) ? answer : null;
}

/** Runs in the page. */
function teamIdOnPage(origin: string): string {
  if (document.readyState !== 'complete' || location.origin !== origin) return 'wait';
  const text = document.body.innerText.slice(0, 20_000);
  return /(?:团队 ID|Team ID|ID Tim)[\s:：]*([A-Z0-9]{10})(?![A-Za-z0-9])/.exec(text)?.[1] ?? 'wait';
}
