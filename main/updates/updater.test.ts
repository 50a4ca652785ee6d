/*
 * Checks the update rules first as plain tables of input and result, then the whole Updater on a
 * fake clock. The later tests share start, which builds an Updater on mocked parts; they change
 * the returned person or the mocks and move the clock forward to see what is downloaded, installed
 * or asked. Time moves only through the timer calls, so hours of waiting cost nothing.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { UpdateError, type Updates } from '../../desktop/updates.ts';
import type { UpdaterState } from '../../shared/bridge/areas/app.ts';
import { fetchMinVersion } from './min-version.ts';
import { judgeFailure, nextStep, type Probe, type Progress, type Step, shouldInstallNow } from './policy.ts';
import { updateDialogs } from './update-dialogs.ts';
import { Updater } from './updater.ts';
import { isNewerVersion, isOlderVersion } from './versions.ts';

const minute = 60_000;
const forced = { minVersion: '0.2.0', note: null };

// The clock must be faked before a test builds its Updater, because the constructor sets its
// timers at once.
beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test.each([
  ['0.1.10', '0.1.9', true, false],
  ['0.1.9', '0.1.10', false, true],
  ['1.0.0-beta', '1.0.0', true, false],
  ['1.2', '1.2.0', false, false],
  ['1.2.0.1', '1.2.0', true, false],
])('%s against %s: newer %s, older %s', (a, b, newer, older) => {
  expect([isNewerVersion(a, b), isOlderVersion(a, b)]).toEqual([newer, older]);
});

// Each row names only what differs from the idle defaults below. The retry rows mark the limit of
// three tries: with retries at 1, 1 + 1 is below 3 and another follows; at 2 the sum reaches 3 and
// the updater gives up.
test.each<[Partial<UpdaterState>, Partial<Progress>, Step]>([
  [{ status: 'available' }, {}, 'download'],
  [{ status: 'available' }, { cancelled: true }, 'nothing'],
  [{ status: 'available', needsMove: true }, {}, 'nothing'],
  [{ status: 'available', forced }, { cancelled: true }, 'download'],
  [{ status: 'available', forced }, { fetching: true }, 'nothing'],
  [{ status: 'error' }, {}, 'nothing'],
  [{ status: 'error', forced }, { retries: 1 }, 'retry'],
  [{ status: 'error', forced }, { retries: 1, retryPending: true }, 'nothing'],
  [{ status: 'error', forced }, { retries: 2 }, 'giveUp'],
  [{ status: 'idle', forced, needsMove: true }, {}, 'giveUp'],
  [{ status: 'downloaded', forced }, {}, 'waitToInstall'],
  [{ status: 'downloaded', forced, forcedStuck: true }, {}, 'install'],
])('%o with %o: %s', (state, progress, step) => {
  expect(
    nextStep(
      { status: 'idle', current: '0.1.0', manualUrl: '', ...state },
      { fetching: false, cancelled: false, retries: 0, retryPending: false, ...progress },
    ),
  ).toBe(step);
});

// A row with cause undefined demands that no cause is set. The full disk is recognised from the
// message of an ordinary Error.
test.each<[Error, Partial<UpdaterState>]>([
  [new UpdateError('network', 'fetch failed'), { cause: 'network' }],
  [new Error("The update can't be unpacked: No space left on device"), { cause: 'diskFull' }],
  [new UpdateError('readOnly', 'no way in'), { cause: 'writeProtected', needsMove: true }],
  [new UpdateError('unsigned', 'refused'), { cause: undefined, cannotAutoInstall: true }],
  [new Error('spawn tar ENOENT'), { cause: undefined }],
])('what follows from "%s"', (error, patch) => {
  const failure = judgeFailure({ status: 'downloading', current: '0.1.0', manualUrl: '' }, error);
  expect(failure?.patch).toEqual({ status: 'error', error: error.message, ...patch });
});

// The defaults below are an idle person looking at the window, which alone blocks installing. The
// last two rows show that running work holds a forced update for 119 minutes but not for 120.
test.each<[Partial<Probe>, boolean]>([
  [{}, false],
  [{ focused: false }, true],
  [{ away: true }, true],
  [{ waitedMs: 30 * minute }, true],
  [{ working: true, focused: false, away: true, waitedMs: 119 * minute }, false],
  [{ working: true, waitedMs: 120 * minute }, true],
])('installing with %o: %s', (probe, expected) => {
  expect(shouldInstallNow({ working: false, focused: true, away: false, waitedMs: 0, ...probe })).toBe(
    expected,
  );
});

test.each([
  [
    { minVersion: '0.2.0', note: ` ${'n'.repeat(500)}` },
    { minVersion: '0.2.0', note: 'n'.repeat(300) },
  ],
  [{ minVersion: '1.2' }, null],
  [{ minVersion: '0.1.0' }, null],
  [null, null],
])('the minimum version in %o', async (answer, expected) => {
  vi.stubGlobal('fetch', async () => Response.json(answer));
  const installed = { cloudUrl: 'https://cloud.example', current: '0.1.0', packaged: true };
  expect(await fetchMinVersion(installed, { TOVA_FORCE_MIN: '9.0.0' })).toEqual(expected);
});

/**
 * Builds an Updater that finds 0.2.0 over the installed 0.1.0. Nobody is working, writing or
 * focused at first, so an update that has arrived installs unless a test changes person, which
 * presence reads anew at each call.
 */
function start(shell: Partial<Updates> = {}) {
  const person = { working: false, writing: false as boolean | Promise<boolean>, focused: false };
  const updates = {
    check: vi.fn(shell.check ?? (async () => ({ version: '0.2.0', file: 'a.tgz', size: 1, sha512: '' }))),
    download: vi.fn(shell.download ?? (async () => {})),
    install: vi.fn(),
  };
  // Answers 1, the button for later, so no page is opened.
  const ask = vi.fn(async (_question: { text: string }) => 1);
  const dialogs = { ask, open: async () => [], save: async () => undefined };
  const updater = new Updater({
    application: {
      version: '0.1.0',
      packaged: true,
      inApplicationsFolder: true,
      moveToApplicationsFolder: async () => false,
    },
    cloudUrl: 'https://cloud.example',
    updates,
    dialogs: updateDialogs({ dialogs, openUrl: async () => {} }),
    presence: {
      working: () => person.working,
      // Returning a promise from an async function waits for it, so a person.writing that never
      // settles gives a page that never answers.
      writing: async () => person.writing,
      focused: () => person.focused,
      away: async () => false,
    },
    send: () => {},
  });
  return { updater, updates, person, ask };
}

/**
 * Gives a function, so that the rejection comes into being only when the mock is called.
 */
const fails = (message: string) => () => Promise.reject(new Error(message));

test('an update waits for a running turn, however long, and a late demand starts its own clock', async () => {
  const { updater, updates, person } = start();
  person.working = true;
  await vi.advanceTimersByTimeAsync(300 * minute);
  expect(updater.state()).toMatchObject({ status: 'downloaded', version: '0.2.0', percent: 100 });
  updater.demand(forced);
  // The 300 minutes before the demand don't count: after 119 more the update still waits, and
  // after 121 the limit of 120 is passed. The wait begun before the demand has to notice it.
  await vi.advanceTimersByTimeAsync(119 * minute);
  expect(updates.install).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(2 * minute);
  expect([updates.download.mock.calls.length, updates.install.mock.calls.length]).toEqual([1, 1]);
});

test('an update takes no words from the screen, and goes on once they are sent', async () => {
  const { updates, person } = start();
  person.writing = true;
  await vi.advanceTimersByTimeAsync(300 * minute);
  expect(updates.install).not.toHaveBeenCalled();
  person.writing = false;
  await vi.advanceTimersByTimeAsync(5_000);
  expect(updates.install).toHaveBeenCalledOnce();
});

test('a page that never answers holds up no update', async () => {
  const { updates, person } = start();
  person.writing = new Promise(() => {});
  await vi.advanceTimersByTimeAsync(minute);
  expect(updates.install).toHaveBeenCalledOnce();
});

test('a stopped download stays stopped until the cloud insists', async () => {
  const { updater, updates } = start({
    download: (_update, { signal }) => new Promise((_done, fail) => signal.addEventListener('abort', fail)),
  });
  await vi.advanceTimersByTimeAsync(8_000);
  updater.cancel();
  // The check after four hours falls into this span and finds the update again; the cancelled flag
  // must keep it from being downloaded.
  await vi.advanceTimersByTimeAsync(300 * minute);
  expect([updater.state().status, updates.download.mock.calls.length]).toEqual(['available', 1]);
  updater.demand(forced);
  await vi.advanceTimersByTimeAsync(0);
  expect(updater.state().status).toBe('downloading');
});

test('a forced update that fails three times is stuck, and installs at once when it arrives after all', async () => {
  const { updater, updates, person, ask } = start({ download: fails('damaged') });
  person.working = true;
  updater.demand(forced);
  // The counted failures come at 0, 60 and 120 seconds. The first regular check at 8 seconds
  // downloads and fails too, but isn't counted because a retry is already pending. The third
  // counted one sets forcedStuck.
  await vi.advanceTimersByTimeAsync(3 * minute);
  expect(updater.state()).toMatchObject({ status: 'error', error: 'damaged', forcedStuck: true });
  expect(ask).not.toHaveBeenCalled();
  updates.download.mockResolvedValue();
  // The person is still working, so this install shows that a stuck update skips the wait.
  await updater.download();
  expect(updates.install).toHaveBeenCalledOnce();
});

test('an offer that was taken back is not downloaded', async () => {
  const { updater, updates } = start({ download: fails('cut') });
  await vi.advanceTimersByTimeAsync(8_000);
  // 0.0.9 is below the installed 0.1.0, so the check inside download drops the offer, and the one
  // recorded download is the failed one before.
  updates.check.mockResolvedValue({ version: '0.0.9', file: 'old.tgz', size: 1, sha512: '' });
  await updater.download();
  expect([updater.state().status, updates.download.mock.calls.length]).toEqual(['idle', 1]);
});

test('the menu says what it found, once', async () => {
  const { updater, updates, ask } = start({ check: fails('offline'), download: fails('cut') });
  await updater.check();
  // Only this check succeeds. The one inside the download that follows fails again, which leaves
  // the offer standing; then the download itself fails, and the third check offers the known
  // version by hand.
  updates.check.mockResolvedValueOnce({ version: '0.2.0', file: 'a.tgz', size: 1, sha512: '' });
  await updater.check();
  await vi.advanceTimersByTimeAsync(0);
  await updater.check();
  expect(ask.mock.calls.map(([{ text }]) => text)).toEqual([
    expect.stringContaining('Couldn’t check'),
    expect.stringContaining('downloading in the background'),
    'Version 0.2.0 is out. You have 0.1.0.',
  ]);
});
