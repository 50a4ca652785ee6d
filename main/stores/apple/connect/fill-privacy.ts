import { sleep } from '../../../../common/waiting/sleep.ts';
import type { PrivacyFailure, PrivacyFillResult } from '../../../../shared/bridge/areas/release/app-store.ts';
import type { AppStoreState } from '../../../../shared/records/publishing/app-store-release.ts';
import type { CloudClient } from '../../../cloud/client.ts';
import { AppError } from '../../../operations/errors.ts';
import { appText } from '../../../settings/language.ts';
import type { PackLoader } from '../../pack/pack-loader.ts';
import type { StoreScripts } from '../../pack/store-pack.ts';
import type { SiteDriver } from '../site-driver.ts';
import type { Sites } from '../sites.ts';
import { connectUrl, connectWindow, reachPage, reasonIn } from './connect-window.ts';
import { classifyPrivacyFailure, isRetryable, PrivacyFillError } from './privacy-failure.ts';

export interface PrivacyNeeds {
  sites: Sites;
  /** Between the two tries. */
  pauseMs?: number;
  pack: Pick<PackLoader, 'getStorePack'>;
  cloud: Pick<CloudClient, 'appStoreAction'> & {
    appStoreState(appId: string): Promise<{ appstore: Pick<AppStoreState, 'privacy'> }>;
  };
}

/** The person closed the window or didn't sign in: there is no second try, and no page for them. */
class GivenUp extends AppError {}

const openLimitMs = 90_000;

/** Enters the answers that the cloud keeps. When that fails, the person gets the page, until they close it. */
export async function runAppPrivacyFill(
  { sites, pack, cloud, pauseMs }: PrivacyNeeds,
  appId: string,
  ascAppId: string,
): Promise<PrivacyFillResult> {
  const { items, hash } = (await cloud.appStoreState(appId)).appstore.privacy;
  const attempt = async () => fillAppPrivacy(sites, await pack.getStorePack(), ascAppId, items);
  const filled = await retryPrivacyFill(attempt, { pauseMs });
  if (filled.ok) {
    await cloud.appStoreAction(appId, { action: 'privacyDone', hash });
    return { ok: true, auto: true };
  }
  await sites.inWindow({ ...connectWindow, height: 860 }, async (page) => {
    // Without a connection the browser's own page says so, and can be loaded again.
    await page.load(connectUrl(`/apps/${encodeURIComponent(ascAppId)}/distribution/privacy`)).catch(() => {});
    await page.untilClosed();
  });
  return { ok: true, auto: false, error: filled.detail, failure: filled.failure };
}

export async function retryPrivacyFill(
  attempt: () => Promise<void>,
  { log = console.warn, pauseMs = 3000 } = {},
): Promise<{ ok: true; tries: number } | { ok: false; failure: PrivacyFailure; detail: string }> {
  for (let tries = 1; ; tries++) {
    try {
      await attempt();
      return { ok: true, tries };
    } catch (error) {
      if (error instanceof GivenUp) throw error;
      const { detail, ...failure } = classifyPrivacyFailure(error);
      log(`[asc] App 隐私自动填写第 ${tries} 次失败(${failure.step}/${failure.reason}):${detail}`);
      if (tries === 2 || !isRetryable(failure)) return { ok: false, failure: { ...failure, tries }, detail };
    }
    await sleep(pauseMs);
  }
}

function fillAppPrivacy(sites: Sites, scripts: StoreScripts, ascAppId: string, items: readonly object[]) {
  const whenClosed = () => new GivenUp('asc.privacyClosed');
  return sites.inWindow({ ...connectWindow, hidden: true, whenClosed }, async (page) => {
    await reachPrivacyPage(page, scripts.ASC_APPS_URL, scripts.jsPrivacyProbe(ascAppId));
    const answer = await page.js(scripts.jsPrivacyFill(ascAppId, items), {
      limitMs: 120_000,
      late: 'timeout',
    });
    if (answer === 'OK') return;
    const reason = answer === 'wait' ? 'reload' : reasonIn(answer);
    throw new PrivacyFillError('fill', reason || appText('asc.privacyFailed'));
  });
}

async function reachPrivacyPage(page: SiteDriver, url: string, probe: string): Promise<void> {
  const began = page.now();
  const look = async () => {
    const answer = await page.js(probe);
    if (answer.startsWith('ERR')) throw new PrivacyFillError('open', reasonIn(answer));
    if (answer === 'ok') return 'ready';
    const isLate = !page.window.visible && page.now() - began > openLimitMs;
    if (isLate && answer !== 'login') throw new PrivacyFillError('open', 'timeout');
    return answer;
  };
  if (!(await reachPage(page, url, look))) throw new GivenUp('asc.privacySignInSlow');
}
