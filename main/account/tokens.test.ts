import { expect, test } from 'vitest';
import { readDeepLink, readPastedCode } from './tokens.ts';

const signedIn = { accessToken: 'a1', refreshToken: 'r1', expiresAt: 0, email: null, userId: null };

test.each([
  ['velmora://open', 'open'],
  ['velmora://open/', 'open'],
  ['velmora://open/settings', undefined],
  ['velmora://open?next=x', undefined],
  ['velmora://open#x', undefined],
  ['velmora://me@open', undefined],
  ['velmora://open:80', undefined],
  ['velmora://auth#access_token=a1&refresh_token=r1', signedIn],
  [
    'velmora://auth#access_token=a1&refresh_token=r1&expires_at=1767225600&email=nina%40example.com',
    { ...signedIn, expiresAt: 1_767_225_600, email: 'nina@example.com' },
  ],
  ['velmora://auth#access_token=a1', undefined],
  ['velmora://auth?access_token=a1&refresh_token=r1', undefined],
  ['https://auth#access_token=a1&refresh_token=r1', undefined],
  ['no address', undefined],
])('the link %s', (link, read) => {
  expect(readDeepLink(link)).toEqual(read);
});

const codeOf = (value: unknown) => `TOVA1.${Buffer.from(JSON.stringify(value)).toString('base64url')}`;

test.each([
  [` ${codeOf({ a: 'a1', r: 'r1' })}\n`, signedIn],
  [`${codeOf({ a: 'a1', r: 'r1', e: 5, m: 'n@x.id' })}==`, { ...signedIn, expiresAt: 5, email: 'n@x.id' }],
  [codeOf({ a: 'a1' }), undefined],
  [codeOf(null), undefined],
  [codeOf({ a: 'a1', r: 'r1' }).replace('TOVA1', 'TOVA2'), undefined],
  ['TOVA1.bm8ganNvbg', undefined],
  ['TOVA1.a b', undefined],
  ['TOVA1.', undefined],
])('the pasted code %j', (code, read) => {
  expect(readPastedCode(code)).toEqual(read);
});
