import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AppStoreState } from '../../../../shared/records/publishing/app-store-release.ts';
import type { ConfirmBox } from '../../../ui/modal/confirm.tsx';
import { preSubmitAct } from './pre-submit-issues.ts';
import { runPreSubmitChecks } from './run-pre-submit-checks.ts';
import { submitForReview } from './submit-for-review.tsx';

const velmora = vi.hoisted(() => ({
  reviewPlaytest: vi.fn(),
  publishBoard: vi.fn(),
  publishCheck: vi.fn(),
  releaseWorkflow: vi.fn(),
  appStoreState: vi.fn(),
  appStorePrivacy: vi.fn(),
  appStoreAction: vi.fn(),
}));
vi.mock('../../../ui/bridge.ts', () => ({ velmora }));

const never = new Promise(() => {});
const failing = (id: string, aiFixable = false) => ({
  ...{ id, target: 'ios', status: 'fail', severity: 'warn', title: id, detail: '' },
  fix: { aiFixable, howTo: 'so', files: [] },
});
const boardWith = (codeAhead: number, items?: unknown[]) => ({
  rows: [{ target: 'ios', status: 'ready', codeAhead }],
  check: items && { items },
});
const check = (declared = false) => runPreSubmitChecks('p', { fixTitle: 'Trial', declared });

beforeEach(() => {
  vi.resetAllMocks();
  velmora.reviewPlaytest.mockResolvedValue({ status: 'ok', pages: 2, clicked: 5, problems: [] });
  velmora.publishBoard.mockResolvedValue(boardWith(0, []));
  velmora.releaseWorkflow.mockResolvedValue({ draft: { listing: { title: 'Tide' } } });
  velmora.appStoreState.mockRejectedValue(new Error('offline'));
});
afterEach(() => vi.useRealTimers());

test('what Apple rejects for is found, and a fix is offered before a build', async () => {
  const items = [failing('ios.payments'), failing('ios.tablet', true), failing('ios.icon', true)];
  velmora.publishBoard.mockResolvedValue(boardWith(3, items));
  const listing = { description: 'Also on Google  Play', category: 'MEDICAL' };
  velmora.releaseWorkflow.mockResolvedValue({ draft: { listing } });
  const problems = [{ path: '/tides', kind: 'blank', detail: 'no root' }];
  velmora.reviewPlaytest.mockResolvedValue({ status: 'problems', problems });
  const { issues } = await check();
  expect(issues).toMatchObject([
    { title: 'ios.payments', block: false },
    { title: 'ios.tablet', block: true },
    { kind: 'stale', n: 3, block: true },
    { kind: 'platform', word: 'Google  Play', block: true },
    { kind: 'medical', block: false },
    { kind: 'play', block: true, fix: { detail: expect.stringContaining('\n- /tides:整页空白(no root)') } },
  ]);
  expect([issues, issues.slice(2), issues.slice(2, 5), issues.slice(3, 5)].map(preSubmitAct)).toMatchObject([
    { req: { id: 'ios.tablet' } },
    { req: { id: 'ios.playtest' } },
    { kind: 'build', target: 'ios' },
    undefined,
  ]);
  expect((await check(true)).issues.map(({ kind }) => kind)).not.toContain('medical');
});

test('a check that is late or fails holds nothing up, and an untried app is told as such', async () => {
  vi.useFakeTimers();
  velmora.publishBoard.mockResolvedValue(boardWith(1));
  velmora.publishCheck.mockReturnValue(never);
  velmora.reviewPlaytest.mockReturnValue(never);
  const late = check();
  await vi.advanceTimersByTimeAsync(180_000);
  expect(await late).toMatchObject({ timedOut: true, issues: [{ kind: 'stale' }, { note: 'late' }] });

  for (const call of Object.values(velmora)) call.mockRejectedValue(new Error('offline'));
  expect((await check()).issues).toMatchObject([{ note: 'noPreview' }]);
});

const ready: AppStoreState = {
  ...{ stage: 'draft', language: 'en-US', blockers: ['appPrivacy'], builds: [], buildPicked: true },
  ...{ canWithdraw: false, withdrawing: false, sharedAccount: false, isOwner: true, ascAppId: '7' },
  ...{ extras: {}, assets: [], privacyDone: false },
  privacy: { items: [], collects: false, custom: false, hash: 'h' },
};

function submit(state: Partial<AppStoreState>, answers: boolean[], reload = vi.fn()) {
  const ask = async (_box: ConfirmBox) => answers.shift() ?? false;
  return submitForReview(
    { ...ready, ...state },
    { projectId: 'p', label: 'Submit', ask, onPhase() {}, reload },
  );
}

test.each<[string, Partial<AppStoreState>, boolean, boolean[], number, boolean]>([
  ['a no ends it', {}, true, [false], 0, false],
  ['App Privacy fills itself', {}, true, [true], 1, true],
  ['it is filled by hand', {}, false, [true, true], 2, true],
  ['it is left unfilled', {}, false, [true, false], 1, false],
  ['it was filed before', { privacyDone: true }, false, [true], 0, true],
  ['the platform files it', { sharedAccount: true }, false, [true], 0, true],
  ['the platform leaves it', { sharedAccount: true, privacyByRunner: false }, true, [true], 1, true],
])('submitting: %s', async (_name, state, auto, answers, privacyCalls, sent) => {
  velmora.appStorePrivacy.mockResolvedValue({ ok: true, auto });
  await submit(state, answers);
  expect(velmora.appStorePrivacy.mock.calls).toEqual(
    [
      ['p', '7', 'h'],
      ['p', '7', 'h', true],
    ].slice(0, privacyCalls),
  );
  expect(velmora.appStoreAction.mock.calls).toEqual(sent ? [['p', 'submit']] : []);
});

test('nothing is checked for who may not submit yet, and a refusal still reloads', async () => {
  await expect(submit({ isOwner: false }, [true])).rejects.toThrow();
  await expect(submit({ blockers: ['keywords'] }, [true])).rejects.toThrow();
  expect(velmora.reviewPlaytest).not.toHaveBeenCalled();

  const reload = vi.fn();
  velmora.appStoreAction.mockRejectedValue(new Error('refused'));
  await expect(submit({ privacyDone: true }, [true], reload)).rejects.toThrow('refused');
  expect(reload).toHaveBeenCalled();
});
