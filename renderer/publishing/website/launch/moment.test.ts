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
const unreached = 'Check your network';

test.each<[string, CloudAppDetail | null | undefined, string, Moment]>([
  ['still being read', undefined, '', 'loading'],
  ['never sent', null, '', 'before'],
  ['known to the cloud, never sent', appAt('draft'), '', 'before'],
  ['of which the cloud can say nothing', null, unreached, 'unread'],
  ['online when it was last read', appAt('published'), unreached, 'live'],
])('a website %s', (_how, detail, loadError, moment) => {
  expect(momentOf({ detail, loadError }, { arriving: false })).toBe(moment);
});

test('a website is behind while only its repository has the newest commits', () => {
  const known = { detail: appAt('published'), loadError: '' };
  expect(momentOf(known, { arriving: false }, 1)).toBe('behind');
});

test('a publish that was cancelled has not failed', () => {
  const known = { detail: appAt('draft'), loadError: '' };
  const after = (phase: 'canceled' | 'failed') =>
    momentOf(known, { progress: { phase, came: 0.5 }, arriving: false });
  expect([after('canceled'), after('failed')]).toEqual(['cancelled', 'failed']);
});
