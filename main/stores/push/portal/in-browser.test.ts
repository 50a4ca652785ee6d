import { join } from 'node:path';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { temporaryFolder } from '../../../../desktop/windows/testing.ts';
import { json } from '../../../../dev/cloud/http/router.ts';
import { html } from '../../../../dev/cloud/pages/html.ts';
import { team } from '../../../../dev/stores/apple/team.ts';
import { page as standInPage } from '../../../../dev/stores/pages.ts';
import { filesHolding } from '../../../../tests/support/machine/files-holding.ts';
import { startAppleSites } from '../../../../tests/support/stand-ins/apple-sites.ts';
import { writeFiles } from '../../../projects/projects.fixture.ts';
import { ensureCapabilities } from '../ensure-capabilities.ts';
import { pushText } from '../messages/push-messages.ts';
import { obtainPushKey } from './obtain-push-key.ts';

const folder = await temporaryFolder();
const portal = await startAppleSites(folder.path);
/**
 * It has to be an entitlement that `portalCapabilities` lists, or `ensureCapabilities` would
 * return before it opened a window.
 */
const entitlements = { 'com.apple.developer.usernotifications.time-sensitive': true };
const appDir = await writeFiles(join(folder.path, 'app'), {
  'app.json': JSON.stringify({ expo: { ios: { entitlements } } }),
});

/**
 * No private text is ever at hand, so existing keys are passed over and each call has to create
 * one.
 */
const obtain = (teamId: string | null = null) => obtainPushKey(portal.sites, teamId, async () => undefined);
function enable(bundleRowId: string) {
  const missing = [{ type: 'USERNOTIFICATIONS_TIMESENSITIVE', label: 'Time Sensitive' }];
  // Plays the cloud's part: `manual` with a missing type and a row id is what sends the flow to
  // the portal.
  const check = async () => ({ status: 'manual', missing, bundleRowId });
  return ensureCapabilities({ appDir, bundleId: 'com.tide.app', check, log() {}, sites: portal.sites });
}

beforeEach(() => {
  // Resets what a test may have bent. Keys and sessions stay.
  Object.assign(portal.apple, { intercept: undefined, roles: ['ADMIN'], download: 'key' });
});
afterAll(async () => {
  await portal.close();
  await folder.remove();
});

// In this order: the sign-in of one test serves the next.
test('a closed window cancels, and stops the build', async () => {
  const obtaining = obtain();
  await (await portal.askedToSignIn()).close();
  expect(await obtaining).toEqual({ canceled: true });
  // The expectation is attached before the window closes, so the rejection already has a handler
  // when it comes.
  const stopped = expect(enable('row1')).rejects.toMatchObject({ code: 'pubc.capsCanceled' });
  await (await portal.askedToSignIn()).close();
  await stopped;
});

test('a sign-out in the middle and a missing right are told', async () => {
  const { apple } = portal;
  apple.intercept = ({ url }) => {
    // A new session number in the middle of the form makes the old sign-in worthless, and the next
    // step meets the sign-in page.
    if (url.pathname.endsWith('/configured')) apple.session++;
    return undefined;
  };
  const signedOut = obtain();
  await portal.signIn();
  expect(await signedOut).toEqual({ error: pushText('portal.signedOut') });

  // A developer gets the form without the checkbox for push, which `nameKey` tells as a changed
  // form. The capabilities script gets as far as a request and brings back its 403.
  Object.assign(apple, { intercept: undefined, roles: ['DEVELOPER'] });
  const refused = obtain();
  await portal.signIn();
  expect(await refused).toEqual({ error: pushText('portal.formChanged') });
  await expect(enable('row1')).rejects.toThrow(/403 .*not allowed/);
  expect(apple.keys.list('push')).toEqual([]);
});

test('a capability that stays off stops the build; another try turns it on', async () => {
  // The PATCH is answered as a success but not carried out, so only the second read can notice.
  portal.apple.intercept = ({ method }) => (method === 'PATCH' ? json({}) : undefined);
  await expect(enable('row1')).rejects.toThrow('USERNOTIFICATIONS_TIMESENSITIVE');
  portal.apple.intercept = undefined;
  await enable('row1');
});

test('a download that never comes names the key; another try waits for the right team; a third finds no room', async () => {
  const { apple } = portal;
  apple.download = 'nothing';
  let isAsked = false;
  apple.intercept = ({ url }) => {
    isAsked ||= url.pathname.endsWith('/download');
    return undefined;
  };
  let outcome: unknown;
  obtain().then((answer) => {
    outcome = answer;
  });
  // The 30 seconds are the limit of the wait for the download. They are let pass only after the
  // download was asked for, since earlier they would use up the limit of another step.
  await expect.poll(() => (isAsked && portal.forward(30_000)) || outcome).toBeDefined();
  expect(outcome).toEqual({
    error: pushText('portal.noDownload', { keyId: apple.keys.list('push')[0]?.id ?? '' }),
  });

  apple.download = 'key';
  // Every request now gets a page of another team, so the flow must put up its banner and wait.
  apple.intercept = () =>
    standInPage('portal', 'en', 'Create a key', html`<p class="team-name">Other - OTHERTEAM1</p>`);
  const obtaining = obtain(team.id);
  const window = () => portal.opened.find(({ closed }) => !closed);
  await expect
    .poll(() => window()?.run('document.getElementById("tova-banner").textContent'))
    .toContain(team.id);
  apple.intercept = undefined;
  // Leads away from the list, as a change of teams would. The poll notices the stray address and
  // loads the list again.
  await window()?.run('location.assign("/account")');
  expect(await obtaining).toMatchObject({
    key: { teamId: team.id, p8: expect.stringContaining('PRIVATE KEY') },
  });

  // The failed download left one key and the second try made another, so the team's two places are
  // taken and the message must name both.
  const ids = apple.keys.list('push').map(({ id }) => id);
  expect(await obtain()).toEqual({ error: expect.stringMatching(ids.join('.+')) });
  await portal.restart();
  // The private text came through a download, yet no file in the folder may hold it.
  expect(filesHolding('BEGIN PRIVATE', folder.path)).toEqual([]);
});
