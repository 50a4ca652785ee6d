import { expect, test } from 'vitest';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { CloudAppDetail, CloudDeployment } from '../../../shared/records/publishing/cloud-app.ts';
import { backendStaleness, backendState } from '../../../shared/release/backend-staleness.ts';
import { withLocalFacts } from './local-facts.ts';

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
const screens = Array.from({ length: 60 }, (_, n) => `app/server/${n}.tsx`);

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
  { why: 'changed screens', files: screens, state: 'live' },
  { why: 'changed server code after many screens', files: [...screens, 'server/src/a.ts'], state: 'changed' },
])(
  'the server of an app with $why is $state, and its agent hears the same',
  async ({ deployments = [deployed('ready', 2)], env = [], files = [], state }) => {
    const parts = {
      settings: { read: async () => ({ modelId: '' }) },
      git: {
        changedSince: async () => ({ changed: files.length > 0, files }),
        versionNames: async () => [],
        commitsTouching: async () => [],
      },
      cloud: { syncMeta: () => Promise.reject(new Error('no copy')) },
    };
    const project = { dir: '/none', template: 'mobile-expo' } as ProjectRecord;
    const detail = await withLocalFacts(parts, project, { deployments, env } as unknown as CloudAppDetail);
    expect(backendState(backendStaleness(detail))).toBe(state);
    expect(detail.local?.changed).toBe(state === 'changed');
  },
);
