import { describe, expect, it } from 'vitest';
import type { AppleBindState } from '../../../../shared/bridge/areas/release/app-store.ts';
import { mayAskForAccess } from './account-rules.ts';
import { bindAnswerOf, bindFailureKey, isBindOutdated } from './bind/bind-rules.ts';
import { enrolProgress, loadEnrolment } from './guides/enrolment.ts';
import { credentialOf, isKeyComplete, type ManualKey } from './guides/manual-key.ts';

describe('the bind', () => {
  const ask = { phone: true, teamId: true, name: 'Mei', email: 'mei@example.com' };
  it.each([
    [ask, ' +62 (812) 34-56 ', ' a1b2c3d4e5 ', { phone: '+62 (812) 34-56', teamId: 'A1B2C3D4E5' }],
    [ask, '+62 812 3456', 'A1B2C3D4E', undefined],
    [ask, '12345', 'A1B2C3D4E5', undefined],
    [ask, 'call me 123456', 'A1B2C3D4E5', undefined],
    [{ ...ask, phone: false }, '', 'A1B2C3D4E5', { teamId: 'A1B2C3D4E5' }],
    [{ ...ask, teamId: false }, '123456', '', { phone: '123456' }],
  ])('takes only a whole answer (%#)', (asked, phone, teamId, answer) => {
    expect(bindAnswerOf(asked, { phone, teamId })).toStrictEqual(answer);
  });

  it('gives the reason of a failure whose code it does not know', () => {
    expect(['cert_limit', 'ENOTFOUND'].map(bindFailureKey)).toEqual([
      'apple.err.cert_limit',
      'apple.err.bind_failed',
    ]);
  });

  const done: AppleBindState = { step: 'done', team: 'Tide' };
  const failed: AppleBindState = { step: 'failed', code: 'not_admin', error: '' };
  it.each([
    ['its end, while the new list is on its way', done, {}, false],
    ['its end, once the account was disconnected', done, { listed: true }, true],
    ['its end, beside the account', done, { listed: true, hasOwn: true }, false],
    ['an earlier failure, without an account', failed, {}, false],
    ['an earlier failure, once a key was entered by hand', failed, { hasOwn: true }, true],
    ['a failure to connect again', failed, { hasOwn: true, isNews: true }, false],
  ])('knows whether it is outdated: %s', (_name, state, facts, outdated) => {
    expect(isBindOutdated(state, { hasOwn: false, isNews: false, listed: false, ...facts })).toBe(outdated);
  });
});

it.each([
  ['pending', 23, false],
  ['pending', 25, true],
  ['rejected', 1, true],
] as const)('a request that is %s after %i hours may be repeated: %s', (status, hours, may) => {
  const entry = { platform: 'apple', status, owner: '', requestedAt: new Date(0).toISOString() } as const;
  expect(mayAskForAccess(entry, hours * 3_600_000)).toBe(may);
});

it.each([
  ['{"done":["s3","s1"],"mode":"apply"}', 'apply', 2, 's2'],
  ['{"done":["s1","s2","s3","s4"],"submitted":true}', undefined, 5, 's5'],
  ['{"done":["s1","s1","s9"],"mode":"never"}', undefined, 1, 's2'],
  ['{"done":"s1","mode":"have"}', undefined, 0, 's1'],
  ['{"done', undefined, 0, 's1'],
  [null, undefined, 0, 's1'],
])('takes up the enrolment %s', (stored, mode, ticked, next) => {
  const state = loadEnrolment(stored);
  expect({ mode: state.mode, ...enrolProgress(state) }).toEqual({ mode, ticked, next });
});

describe('a key entered by hand', () => {
  const ids = { key_id: 'K', issuer_id: 'I', team_id: 'T' };
  const key = { ...ids, p8: new File(['secret\n'], 'key.p8') };
  const contact = {
    contact_first_name: 'Mei',
    contact_last_name: 'Lin',
    contact_phone: '123456',
    contact_email: 'mei@example.com',
  };

  it.each<[ManualKey, boolean, boolean]>([
    [{ ...key, ...contact }, false, true],
    [{ ...key, ...contact, contact_phone: ' ' }, false, false],
    [key, true, true],
    [ids, true, false],
    [{ ...key, issuer_id: '' }, true, false],
  ])('needs a contact only the first time (%#)', (form, replaces, complete) => {
    expect(isKeyComplete(form, replaces)).toBe(complete);
  });

  it('sends no emptied field, and no password without its certificate', async () => {
    const form = { ...key, contact_first_name: 'Mei', contact_phone: '', dist_p12_password: 'pw' };
    expect(await credentialOf(form)).toEqual({ ...ids, p8: 'secret\n', contact_first_name: 'Mei' });
  });

  it('sends every byte of a certificate', async () => {
    const bytes = Uint8Array.from({ length: 70_000 }, (_, index) => index % 256);
    const sent = await credentialOf({
      ...key,
      dist_p12: new File([bytes], 'a.p12'),
      dist_p12_password: ' pw ',
    });
    expect(Uint8Array.from(atob(sent.dist_p12 ?? ''), (char) => char.charCodeAt(0))).toEqual(bytes);
    expect(sent.dist_p12_password).toBe(' pw ');
  });
});
