import { expect, test } from 'vitest';
import { retryPrivacyFill } from './fill-privacy.ts';
import { PrivacyFillError } from './privacy-failure.ts';

const filling = (reason: string) => new PrivacyFillError('fill', reason);

test.each([
  [
    filling('GET /iris/v1/apps/1/dataUsages 401 no'),
    { step: 'read', reason: 'session', status: 401, tries: 2 },
  ],
  [
    filling('DELETE /iris/v1/appDataUsages/2 429 wait'),
    { step: 'clear', reason: 'server', status: 429, tries: 2 },
  ],
  [
    filling('POST /iris/v1/appDataUsages 422 network'),
    { step: 'write', reason: 'rejected', status: 422, tries: 1 },
  ],
  [filling('reload'), { step: 'other', reason: 'reload', tries: 2 }],
  [filling('x is not a function'), { step: 'other', reason: 'unknown', tries: 1 }],
  [new PrivacyFillError('open', 'timeout'), { step: 'open', reason: 'timeout', tries: 2 }],
  [new PrivacyFillError('open', '接口返回 502'), { step: 'open', reason: 'server', status: 502, tries: 2 }],
  [new Error('net::ERR_INTERNET_DISCONNECTED'), { step: 'other', reason: 'network', tries: 2 }],
])('%s is told apart, and tried again only when it may pass', async (error, failure) => {
  const result = await retryPrivacyFill(() => Promise.reject(error), { pauseMs: 0 });
  expect(result).toEqual({ ok: false, failure, detail: error.message });
});
