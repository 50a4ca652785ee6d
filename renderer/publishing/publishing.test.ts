import { expect, test } from 'vitest';
import type { CloudApp, CloudDeployment } from '../../shared/records/publishing/cloud-app.ts';
import { formatUploadSize } from '../../shared/text/format-bytes.ts';
import { backendState } from './go-live/go-live-state.ts';
import { pickedBytes } from './oversize/picked-bytes.ts';
import { backendStaleness } from './pieces/hooks/backend-staleness.ts';
import { domainSteps } from './website/domain/domain-steps.ts';

const app: CloudApp = {
  id: 'a',
  name: 'Shop',
  slug: 'shop',
  mode: 'app',
  targets: [],
  status: 'published',
  stage: 'draft',
  custom_domain_ready: false,
  git_auto_publish: false,
};
const day = (n: number) => `2026-03-0${n}T00:00:00Z`;
const deployed = (status: CloudDeployment['status'], n: number) => ({
  id: `${n}`,
  version_id: 'v',
  status,
  created_at: day(n),
});
const variable = (n: number, managed = false) => ({
  key: 'K',
  scope: 'server' as const,
  managed,
  updated_at: day(n),
});

test.for([
  { why: 'only a failed try', deployments: [deployed('failed', 2)], state: 'draft' },
  { why: 'an older variable and one of the platform', env: [variable(1), variable(3, true)], state: 'live' },
  { why: 'a newer variable', env: [variable(3)], state: 'changed' },
  {
    why: 'a variable that only a failed try has seen',
    deployments: [deployed('failed', 4), deployed('ready', 2)],
    env: [variable(3)],
    state: 'changed',
  },
  { why: 'a changed screen', changedList: ['app/server/list.tsx'], state: 'live' },
  { why: 'changed server code', changedList: ['server/src/list.ts'], state: 'changed' },
])(
  'a server with $why is $state',
  ({ deployments = [deployed('ready', 2)], env = [], changedList, state }) => {
    const detail = { app, deployments, env, local: { database: false, changedList } };
    expect(backendState(backendStaleness(detail))).toBe(state);
  },
);

test.for([
  [['TXT', 'A'], false, false, 'verify active TXT, point waiting A'],
  [['TXT', 'A'], true, false, 'verify done TXT, point active A'],
  [['TXT', 'A'], false, true, 'verify active TXT, point done A'],
  [['CNAME'], false, false, 'point active CNAME'],
] as const)('a domain with %j, verified %s, configured %s: %s', ([types, verified, configured, said]) => {
  const records = types.map((type) => ({ type, name: '@', value: 'x' }));
  const steps = domainSteps({ domain: 'example.com', verified, configured, records });
  expect(
    steps.map((step) => `${step.kind} ${step.state} ${step.records.map(({ type }) => type)}`).join(', '),
  ).toBe(said);
});

test('a picked file inside a picked folder is saved once', () => {
  const items = [
    { path: 'film', bytes: 100 },
    { path: 'film/a.mp4', bytes: 60 },
    { path: 'films.zip', bytes: 7 },
  ];
  expect(pickedBytes(items, ['film', 'film/a.mp4', 'films.zip'])).toBe(107);
  expect(pickedBytes(items, ['film/a.mp4'])).toBe(60);
});

test('sizes of uploads', () => {
  expect([0, 1536, 1_048_575, 1_048_576].map(formatUploadSize)).toEqual(['1KB', '2KB', '1024KB', '1.0MB']);
});
