import { expect, test } from 'vitest';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import { makeTranslator } from '../../../shared/messages/translate.ts';
import type { CloudBuild } from '../../../shared/records/publishing/cloud-app.ts';
import type { BoardReport, StoreBoardRow } from '../../../shared/records/publishing/publish-board.ts';
import { staleFixReason } from '../fixes/fix-result.ts';
import { type AutoFixMemory, pickAutoFix } from './auto-fix.ts';
import { buildFixRequest, explainFailure, fixRefusal } from './build-failure.ts';
import { escalationOf } from './escalation.ts';
import { type BoardFacts, decideBuildRequest } from './requests/decide-build-request.ts';

const now = Date.UTC(2026, 5, 1);
const t = makeTranslator(publishMessages, 'en');

function failed(error: string, hoursAgo = 1, more: Partial<CloudBuild> = {}): CloudBuild {
  const at = new Date(now - hoursAgo * 3_600_000).toISOString();
  return {
    id: `b${hoursAgo}`,
    platform: 'ios',
    kind: 'build',
    profile: 'production',
    status: 'failed',
    created_at: at,
    updated_at: at,
    error,
    ...more,
  };
}

function boardOf(builds: CloudBuild[], row: Partial<StoreBoardRow> = {}): BoardReport {
  return {
    source: {
      kind: 'publish',
      origin: 'repo',
      tova: true,
      stack: 'expo',
      appRoot: '.',
      targets: ['ios'],
      identifiers: {},
    },
    rows: [{ target: 'ios', status: 'failed', live: null, codeAhead: 0, build: builds[0], ...row }],
    builds,
    repoUnreachable: false,
    newCommits: 0,
    sharedCommits: 0,
    sharedPaths: [],
    head: null,
    latest: null,
    unpushedFixes: [],
    pushedFixes: [],
    check: null,
    tfAutoUpload: false,
    tfCloudUpload: false,
  };
}

test.each([
  ['Code signing error: No profile for team', 'notCode'],
  ['connect ETIMEDOUT', 'notCode'],
  ['You must agree to the latest Program License Agreement', 'agreement'],
  ['the registry answered 503', 'notCode'],
  ['TypeError: x is not a function', undefined],
  ['error in index.js:1503', undefined],
])('"%s" is refused as %s', (error, refusal) => {
  expect(fixRefusal(failed(error))).toBe(refusal);
});

test.each<[string, Partial<CloudBuild>, object | undefined]>([
  [
    'See logs of the Prebuild build phase',
    {},
    { reason: t('pubb.fail.prebuild'), hint: t('pubb.fail.prebuildHint') },
  ],
  ['> Task :app\n* Execution failed', {}, { reason: t('pubb.failUnknown') }],
  ['> 开始\n> 图标文件损坏，打包失败', {}, { reason: '图标文件损坏，打包失败' }],
  [
    'x',
    { failure_plain: 'Too old.', failure_fix_hint: 'Add -dontwarn' },
    { reason: 'Too old.', hint: t('pubb.fixHintTova') },
  ],
  ['', {}, undefined],
])('the failure "%s" is told without jargon', (error, more, told) => {
  expect(explainFailure(failed(error, 1, more), t, true)).toEqual(told);
});

test('where Tova knows the reason, nobody is sent to the log for it', () => {
  const build = failed('Unable to proceed: agree to the latest Program License Agreement.');
  const why = t('focus.h.agreementText');
  expect(explainFailure(build, t, false, why)).toEqual({ reason: why });
});

test('a hint names no button that is not there', () => {
  const build = failed('No certificate', 1, { failure_plain: 'Too old.', failure_fix_hint: 'Edit eas.json' });
  expect(explainFailure(build, t, false)).toEqual({ reason: 'Too old.' });
});

test('the agent reads the headline and the log, each once', () => {
  const detailOf = (error: string) => buildFixRequest(failed(error), 'ios', '').detail;
  expect(detailOf('start\nError: gone')).toBe('Error: gone\n\nstart\nError: gone');
  expect(detailOf('Error: gone')).toBe('Error: gone');
});

const one = failed('Error: a');
const ready = failed('', 30, { status: 'ready' });

test.each<[string, BoardReport, Partial<AutoFixMemory>, boolean]>([
  ['a new failure', boardOf([one]), {}, true],
  ['a second, different one', boardOf([one, failed('Error: b', 2)]), { streak: { ios: 1 } }, true],
  [
    'old failures before a ready build',
    boardOf([one, ready, failed('Error: a', 40), failed('Error: a', 50)]),
    {},
    true,
  ],
  ['failed test builds beside it', boardOf([one, failed('Error: a', 2, { profile: 'preview' })]), {}, true],
  ['one that it was given before', boardOf([one]), { ids: [one.id] }, false],
  ['two attempts', boardOf([one]), { streak: { ios: 2 } }, false],
  ['one of yesterday', boardOf([failed('Error: a', 25)]), {}, false],
  ['the same but for numbers', boardOf([failed('Error at 1'), failed('Error at 22', 2)]), {}, false],
  [
    'three in a day',
    boardOf([one, failed('', 2, { status: 'ready' }), failed('b', 3), failed('c', 4)]),
    {},
    false,
  ],
  ['newer code', boardOf([one], { codeSince: 1 }), {}, false],
  ['a certificate', boardOf([failed('No certificate')]), {}, false],
  ['no words at all', boardOf([failed('')]), {}, false],
])('whether the agent mends by itself after %s', (_case, board, memory, mends) => {
  expect(Boolean(pickAutoFix(board, { ids: [], streak: {}, ...memory }, () => '', now))).toBe(mends);
});

test.each([
  ['No certificate', true, 'own'],
  ['No certificate', false, 'team'],
  ['network error', true, 'team'],
  ['Error: a', true, undefined],
])('"%s" twice, with an own account %s, goes to %s', (error, own, whom) => {
  expect(escalationOf(boardOf([failed(error), failed(error, 2)]), 'ios', own, now)).toBe(whom);
  expect(escalationOf(boardOf([failed(error)]), 'ios', own, now)).toBeUndefined();
});

test('packages for testing count only where the product was made elsewhere', () => {
  const error = 'No certificate';
  const board = boardOf([failed(error), failed(error, 2, { profile: 'preview' })]);
  const elsewhere = { ...board, source: { ...board.source, tova: undefined } };
  expect([board, elsewhere].map((one) => escalationOf(one, 'ios', true, now))).toEqual([undefined, 'own']);
});

test('a request about a build that was overtaken is stale', () => {
  const req = buildFixRequest(one, 'ios', '');
  expect(staleFixReason(boardOf([one]), req)).toBeUndefined();
  expect(staleFixReason(boardOf([failed('Error: b', 0), one]), req)).toBe('stale');
});

test.each<[Partial<BoardFacts>, 'login' | 'started' | undefined, number, string | undefined]>([
  [{}, undefined, 0, 'started'],
  [{}, 'login', 10, 'started'],
  [{}, 'started', 10, undefined],
  [{}, undefined, 60, 'timeout'],
  [{ loggedIn: false }, undefined, 0, 'login'],
  [{ building: true }, undefined, 0, 'building'],
  [{ building: true, os: 'android' }, undefined, 0, undefined],
  [{ ready: false }, undefined, 0, undefined],
])("the chat's request on a board with %o, after %s and %i s, is %s", (facts, settled, seconds, outcome) => {
  const board: BoardFacts = { loggedIn: true, ready: true, os: 'ios', building: false, ...facts };
  expect(
    decideBuildRequest({ id: 'p', os: 'ios', build: true, n: now }, settled, board, now + seconds * 1000),
  ).toBe(outcome);
});
