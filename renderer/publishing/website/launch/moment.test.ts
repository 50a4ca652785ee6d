import { expect, test } from 'vitest';
import type { CloudApp, CloudAppDetail } from '../../../../shared/records/publishing/cloud-app.ts';
import { type Moment, momentOf } from './moment.ts';

const appAt = (status: CloudApp['status']): CloudAppDetail => ({
  app: {
    ...{ id: 'choir', name: 'Choir', slug: 'choir', mode: 'web', targets: [], stage: 'draft' },
    ...{ status, custom_domain_ready: false, git_auto_publish: false },
  },
  deployments: [],
  env: [],
});

test.each<[string, CloudAppDetail | null | undefined, boolean, Moment]>([
  ['still being read', undefined, false, 'loading'],
  ['never sent', null, false, 'draft'],
  ['known to the cloud, never sent', appAt('draft'), false, 'draft'],
  ['of which the cloud can say nothing', null, true, 'unread'],
  ['online when it was last read', appAt('published'), false, 'live'],
  ['changed since', { ...appAt('published'), local: { database: false, changed: true } }, false, 'changed'],
])('a website %s', (_how, detail, isUnread, moment) => {
  expect(momentOf({ detail, isUnread }, { arriving: false })).toBe(moment);
});

test('a publish that was cancelled has not failed', () => {
  const known = { detail: appAt('draft'), isUnread: false };
  const after = (phase: 'canceled' | 'failed') =>
    momentOf(known, { progress: { phase, came: 0.5 }, arriving: false });
  expect([after('canceled'), after('failed')]).toEqual(['cancelled', 'failed']);
});
