import { expect, test, vi } from 'vitest';
import type { MessageParams } from '../../../../shared/messages/translate.ts';
import type { CloudSubmission } from '../../../../shared/records/publishing/cloud-app.ts';
import type {
  BoardBuild,
  BoardReport,
  CheckItem,
  StoreBoardRow,
} from '../../../../shared/records/publishing/publish-board.ts';
import type { StoreCredential } from '../../../../shared/records/publishing/store-account.ts';
import type { AppStoreBlock } from '../../../../shared/records/publishing/submission.ts';
import { osPublishStatus } from '../../../../shared/release/os-status.ts';
import type { PublishExtras } from '../../../../shared/release/publish-extras.ts';
import { boardSnapshot, nudgeFor } from '../../news/nudges.ts';
import { accountLine } from '../settings/account-line.ts';
import { nextStepOf, type StepFacts, storePanelOf } from './next-step-of.ts';
import { registerAscApp } from './register-asc-app.ts';

const { velmora, tellFailure } = vi.hoisted(() => ({
  velmora: { storeAscCreate: vi.fn(), submitCancelAuto: vi.fn(async () => {}) },
  tellFailure: vi.fn(),
}));
vi.mock('../../../ui/bridge.ts', () => ({ velmora }));
vi.mock('../tell-failure.tsx', () => ({ tellFailure }));

const at = '2026-03-01T10:00:00Z';
const now = Date.parse(at) + 20 * 60_000;
const build: BoardBuild = {
  id: 'b1',
  platform: 'ios',
  kind: 'build',
  profile: 'production',
  status: 'ready',
  version_name: '1.0.0',
  created_at: at,
  updated_at: at,
};

const source: BoardReport['source'] = {
  ...{ kind: 'publish', origin: 'repo', stack: 'expo', appRoot: '.' },
  ...{ targets: ['ios'], identifiers: {} },
};

const boardOf = (row: Partial<StoreBoardRow> = {}, more: Partial<BoardReport> = {}): BoardReport => ({
  source,
  rows: [{ target: 'ios', status: 'ready', build, live: null, codeAhead: 0, ...row }],
  repoUnreachable: false,
  newCommits: 0,
  sharedCommits: 0,
  sharedPaths: [],
  head: null,
  latest: null,
  unpushedFixes: [],
  pushedFixes: [],
  check: null,
  builds: [],
  tfAutoUpload: false,
  tfCloudUpload: false,
  ...more,
});

const sent = (
  status: CloudSubmission['status'],
  stage?: 'processing' | 'review' | 'rejected',
): CloudSubmission[] => [
  {
    id: 's1',
    build_id: 'b1',
    platform: 'ios',
    track: 'testflight',
    status,
    created_at: at,
    testflight: stage && { stage },
  },
];

function facts(more: Partial<PublishExtras>, board = boardOf()): StepFacts {
  const extras = { subs: [], loaded: true, invited: 0, ...more };
  return { board, extras, status: osPublishStatus(board, extras, 'ios'), gate: 'ok' };
}

function failing(...ids: string[]): BoardReport {
  const items = ids.map(
    (id): CheckItem => ({
      id,
      target: id.startsWith('ios') ? 'ios' : 'android',
      severity: 'block',
      status: 'fail',
      title: '',
      detail: '',
    }),
  );
  return boardOf({ status: 'none', build: undefined }, { check: { at, items } });
}

const asc = { names: ['Tide'], sku: 'tide', locale: 'en-US' };
const blocked: AppStoreBlock = {
  code: 'asc_app_missing',
  message: '',
  package: 'com.tide',
  shared: false,
  notified: false,
  aab_url: null,
  asc,
};
const usedNumber = 'Build number 7 for app version 1.0.0 has already been used';
const moved = boardOf({}, { newCommits: 2 });
const expired: BoardBuild = { ...build, status: 'failed', error: 'The certificate has expired' };

const keysOnly = (key: string, { n }: MessageParams = {}) => (n === undefined ? key : `${key} ${n}`);
const t = Object.assign(keysOnly, { built: keysOnly, word: keysOnly });

test.for<[string, StepFacts, title: string, act?: string]>([
  [
    'findings that can wait',
    facts({}, failing('ios.tablet', 'android.targetSdk')),
    'pubb.nextReady',
    'build',
  ],
  [
    'findings that count',
    facts({}, failing('ios.icon', 'common.privacyPolicy')),
    'pubb.nextFix 2',
    'checkup',
  ],
  [
    'a failed certificate',
    facts({}, boardOf({ status: 'failed', build: expired })),
    'pubb.nextFailedRebuild',
    'build',
  ],
  [
    'an agreement that its holder must accept first',
    facts({}, boardOf({ status: 'failed', build: { ...expired, error: 'Program License Agreement' } })),
    'pubb.nextEscalated',
    'build',
  ],
  [
    'the same certificate once more',
    facts({}, boardOf({ status: 'failed', build: expired }, { builds: [expired, expired] })),
    'pubb.nextEscalated',
    'build',
  ],
  [
    'a version that was typed',
    facts({}, boardOf({ version: '2.0.0' }, { source: { ...source, versionOverride: '2.0.0' } })),
    'pubb.staleVersion',
    'build',
  ],
  [
    'a typed version that the store has passed since',
    facts({}, boardOf({ version: '1.0.1' }, { source: { ...source, versionOverride: '0.9.0' } })),
    'pubb.nextSubmitIos',
    'submit',
  ],
  ['new commits', facts({ subs: sent('failed') }, moved), 'pubb.nextNewCommits 2', 'build'],
  ['new commits during an upload', facts({ subs: sent('submitted') }, moved), 'pubb.nextUploadingIos'],
  ['a canceled upload', facts({ subs: sent('canceled') }), 'pubb.nextSubmitIos', 'submit'],
  [
    'a used version number',
    facts({ subs: sent('failed').map((one) => ({ ...one, error: usedNumber })) }),
    'pubb.nextSubmitFailed',
    'build',
  ],
  ['submissions not yet read', facts({ loaded: false }), 'pubb.loadingBoard'],
  ["a reviewer's missing account", { ...facts({ blocked }), gate: 'missingAccount' }, 'pubb.loginMissing'],
  ['an app unknown to Apple', facts({ blocked }), 'pubb.nextAscSelf', 'register'],
  ['a rejected build', facts({ subs: sent('done', 'rejected') }), 'pubb.nextTfRejected', 'build'],
  ['a review', facts({ subs: sent('done', 'review'), testers: 3, invited: 1 }), 'pubb.nextTfReviewN 2'],
])('the step after %s', ([, given, title, act]) => {
  const step = nextStepOf(given, t, now);
  const told = typeof step === 'object' && [step.title, (step.primary ?? step.others?.[0])?.act];
  expect(told).toEqual([title, act]);
});

test('an upload says how long it has taken', () => {
  const step = nextStepOf(facts({ subs: sent('submitted') }), t, now);
  expect(step).toMatchObject({ text: 'pubb.subSubmitted · pubb.subMins 20 · pubb.subSlow' });
});

test('testers are asked for once Apple has processed the build', () => {
  const panelAt = (stage: 'processing' | 'review', testers = 0) =>
    storePanelOf(boardOf(), { subs: sent('done', stage), loaded: true, invited: 0, testers }, 'ios');
  expect([panelAt('processing'), panelAt('review'), panelAt('review', 1)]).toEqual([
    undefined,
    'testers',
    'install',
  ]);
});

test('registering the app sends the build that waited, and a failure sends nothing', async () => {
  const act = vi.fn();
  const board = {
    project: { id: 'tide' },
    board: boardOf(),
    extras: { blocked, reload: vi.fn() },
    act,
  };
  velmora.storeAscCreate.mockRejectedValueOnce(new Error('closed'));
  await registerAscApp(board);
  expect([tellFailure.mock.calls.length, act.mock.calls]).toEqual([1, []]);
  await registerAscApp(board);
  expect(velmora.storeAscCreate).toHaveBeenLastCalledWith('tide', { ...asc, bundleId: 'com.tide' });
  expect(act.mock.calls).toEqual([[{ kind: 'submit', build }]]);
});

test('each piece of news nudges once, and the first look none', () => {
  const looks = [
    boardSnapshot(boardOf({ status: 'failed' }), []),
    boardSnapshot(boardOf({ status: 'building' }), []),
    boardSnapshot(boardOf(), []),
    boardSnapshot(boardOf(), sent('done', 'processing')),
    boardSnapshot(boardOf(), sent('done', 'review')),
    boardSnapshot(boardOf(), sent('done', 'review')),
    boardSnapshot(boardOf(), sent('done', 'rejected')),
  ];
  const nudges = looks.map((look, index) => nudgeFor(looks[index - 1], look));
  expect(nudges.filter(Boolean)).toEqual(
    ['pubn.iosReady', 'pubn.tfReady', 'pubn.submitFailed'].map((key) => ({ key, os: 'ios' })),
  );
  expect(nudgeFor({ ios: 'ready:1' }, { ios: 'ready:1', android: 'ready:2' })).toEqual({
    key: 'pubn.androidReady',
    os: 'android',
  });
});

test('the account line names the locked account, and what is wrong with it', () => {
  const own: StoreCredential = {
    platform: 'apple',
    mine: true,
    shared: false,
    label: 'Key 1 · Team AB12CD34EF',
    can_share: false,
    link_confirm: false,
    prefer_shared: false,
  };
  const extras = { creds: [own], access: [] };
  expect(accountLine('ios', extras, true, true)).toMatchObject({
    label: '',
    team: 'AB12CD34EF',
    locked: true,
    hosted: false,
  });
  const lock = { locked: true, mine: false, usable: false };
  expect(accountLine('ios', { ...extras, lock }, true, true)).toMatchObject({
    hosted: true,
    problem: 'removed_from_shared',
  });
  expect(accountLine('android', extras, false, true).needsSetup).toBe(true);
  expect(accountLine('android', extras, false, false).needsSetup).toBe(false);
});
