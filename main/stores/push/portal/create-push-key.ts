import { sourceOf } from '../../../../common/source-of.ts';
import { looksLikeP8 } from '../../apple/sign-token.ts';
import type { SiteDriver } from '../../apple/site-driver.ts';
import { WindowClosedError } from '../../apple/sites.ts';
import { pushText } from '../messages/push-messages.ts';
import { buttonReading, configureKey, downloadKey, goOn, nameKey, setValue } from './in-page.ts';
import { asksToSignIn, loadPortalPage } from './portal-window.ts';

const stepLimitMs = 30_000;
const betweenStepsMs = 1_500;

function formSteps(): string[] {
  const ofName = { formChanged: pushText('portal.formChanged'), noConfigure: pushText('portal.noConfigure') };
  const ofScope = {
    noEnvironment: pushText('portal.noEnvironment'),
    notTeamScoped: pushText('portal.notTeamScoped'),
  };
  return [
    sourceOf(nameKey, ofName, setValue, buttonReading),
    sourceOf(configureKey, ofScope, setValue),
    sourceOf(goOn, 'Continue'),
    sourceOf(goOn, 'Register'),
  ];
}

/** Clicks through the portal's form and catches the key's one download. */
export function createPushKey(page: SiteDriver): Promise<{ keyId: string; p8: string }> {
  return page.withDownload(async (download) => {
    await loadPortalPage(page, '/account/resources/authkeys/add');
    for (const [index, script] of formSteps().entries()) {
      if (index > 0) await page.pause(betweenStepsMs);
      await pollPageScript(page, script);
    }
    const keyId = await clickDownload(page);
    // Also when the window is closed now, the key is there and takes one of the team's two places.
    const p8 = await download.text(stepLimitMs).catch(() => undefined);
    if (!p8 || !looksLikeP8(p8)) throw new Error(pushText('portal.noDownload', { keyId }));
    return { keyId, p8 };
  });
}

/** Answers the new key's id. The key exists by now, so a closed window is more than a change of mind. */
async function clickDownload(page: SiteDriver): Promise<string> {
  try {
    await page.pause(betweenStepsMs);
    const answer = await pollPageScript(page, sourceOf(downloadKey, buttonReading));
    const keyId = /^OK ([A-Z0-9]{10})$/.exec(answer)?.[1];
    if (!keyId) throw new Error(pushText('portal.noKeyId'));
    return keyId;
  } catch (error) {
    throw error instanceof WindowClosedError ? new Error(pushText('portal.closedLate')) : error;
  }
}

/** The script's first answer that isn't `wait`; one that tells of a failure is thrown. */
async function pollPageScript(page: SiteDriver, script: string): Promise<string> {
  const ask = async () => {
    if (asksToSignIn(page)) throw new Error(pushText('portal.signedOut'));
    const answer = await page.js(script);
    return answer === 'wait' ? undefined : answer;
  };
  const answer = await page.poll(ask, stepLimitMs, 1_000);
  if (answer === undefined) throw new Error(pushText('portal.stuck'));
  if (answer.startsWith('ERR')) throw new Error(answer.slice(4));
  return answer;
}
