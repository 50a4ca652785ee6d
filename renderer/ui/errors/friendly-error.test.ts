import { beforeEach, describe, expect, test, vi } from 'vitest';
import { basicMessages } from '../../messages/basic/basic-messages.ts';
import { translate } from '../language/locale.ts';
import { friendlyError, UserError } from './friendly-error.ts';
import { rawErrorFor, rememberRawError } from './raw-errors.ts';
import {
  describeReleaseError,
  isVersionCodeUsedError,
  nextMidnight,
  releaseErrorKind,
} from './release-errors.ts';
import { rejectionReport } from './report-errors.ts';
import { splitTechDetails } from './tech-details.ts';

beforeEach(() => {
  vi.stubGlobal('navigator', { languages: ['en-US'] });
});

const t = (key: string) => translate<string>(basicMessages, 'en', key);

test.each([
  ['fetch failed', 'perr.network'],
  ['Error: socket hang up', 'perr.network'],
  ['App Store Connect answered 401', 'perr.login'],
  ['App Store Connect is closed', 'perr.apple'],
  ['androidpublisher: no such track', 'perr.google'],
  ['upstream answered 503', 'perr.server'],
  ['order 1503 is unknown', 'perr.generic'],
  ['Vercel: 409, project already exists', 'perr.webConflict'],
  ['invalid_grant', 'perr.googleKey'],
  ['', 'perr.generic'],
])('%s', (message, key) => {
  const shown = friendlyError(new Error(message));
  expect(shown).toBe(t(key));
  if (message) expect(rawErrorFor(shown)).toBe(message);
});

describe('texts that are written for people', () => {
  const marked = (message: string) => Object.assign(new Error(message), { forUser: true });

  test.each([
    ['a marked one in any language', marked('The folder is gone'), 'The folder is gone'],
    ['a marked one that holds a known sign', marked('Please sign in: 401'), 'Please sign in: 401'],
    ['one of the window itself', new UserError('Choose a picture first'), 'Choose a picture first'],
    ['a marked one with its status', marked('Wrong password (HTTP 400)'), 'Wrong password'],
    [
      'plain Chinese behind the bridge',
      "Error invoking remote method 'a:b': Error: 请先选一个文件夹",
      '请先选一个文件夹',
    ],
    ['plain Chinese with its status', '邮箱已经注册过（HTTP 409）', '邮箱已经注册过'],
    [
      'short Chinese that quotes its reason',
      '域名没绑上:this domain is already in use by another project',
      '域名没绑上:this domain is already in use by another project',
    ],
  ])('%s', (_, failure, shown) => {
    expect(friendlyError(failure)).toBe(shown);
  });
});

test('the kind of a store error survives its friendly wording', () => {
  const raw = 'Version code 14 has already been used.';
  const shown = friendlyError(raw);
  expect(shown).not.toBe(raw);
  expect([isVersionCodeUsedError(raw), isVersionCodeUsedError(shown)]).toEqual([true, true]);
  expect([releaseErrorKind('execution error'), releaseErrorKind('Execution Error')]).toEqual([
    'holderTimeout',
    null,
  ]);
  const unknown = describeReleaseError('strange', (() => 'generic') as never, { generic: true });
  expect(unknown).toEqual({ text: 'generic', raw: 'strange', kind: null });
});

test('the quota comes back at midnight in California, summer and winter', () => {
  const next = (now: string) => new Date(nextMidnight('America/Los_Angeles', Date.parse(now))).toISOString();
  expect(next('2026-07-01T12:00:00.500Z')).toBe('2026-07-02T07:00:00.000Z');
  expect(next('2026-03-08T09:00:00Z')).toBe('2026-03-09T07:00:00.000Z'); // the clocks change that night
  expect(next('2026-12-31T07:59:00Z')).toBe('2026-12-31T08:00:00.000Z');
});

test('only the newest fifty technical texts are kept', () => {
  for (let i = 0; i <= 50; i++) rememberRawError(`shown ${i}`, `raw ${i}`);
  expect([rawErrorFor('shown 0'), rawErrorFor('shown 1')]).toEqual([undefined, 'raw 1']);
});

test('what is written for the person is not reported, everything else is', () => {
  expect(rejectionReport(new UserError('Please sign in first'))).toBeUndefined();
  expect(rejectionReport(new Error('Please sign in first'))?.message).toBe('Please sign in first');
  expect(rejectionReport('plain')).toEqual({ message: 'plain', context: { kind: 'unhandledrejection' } });
  const withoutText = [undefined, '', { message: 42 }, Object.create(null)];
  expect(withoutText.map((reason) => rejectionReport(reason)?.message)).toEqual([
    'undefined',
    '[object String]',
    '[object Object]',
    '[object Object]',
  ]);
});

test.each([
  ['没打开\n\n**【技术细节】**：exit 1\nlog line', { body: '没打开', tech: 'exit 1\nlog line' }],
  ['## 【技术细节】: x', { body: '', tech: 'x' }],
  ['done\n【技术细节】', { body: 'done', tech: null }],
  ['no details', { body: 'no details', tech: null }],
])('technical details of %j', (text, parts) => {
  expect(splitTechDetails(text)).toEqual(parts);
});
