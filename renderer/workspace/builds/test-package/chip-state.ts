import { isBuildRunning } from '../../../../shared/release/builds.ts';
import type { BuildInfo } from './test-builds.ts';

const freshMs = 86_400_000;

/** What the chip in the preview's toolbar says; nothing when there is no news. */
export function chipState({ local, cloud, seen }: BuildInfo, now = Date.now()) {
  if (local) return { state: 'running', key: 'preview.buildPreparing' } as const;
  if (!cloud || cloud.id === seen) return undefined;
  const age = now - Date.parse(cloud.created_at);
  const kind = cloud.kind === 'update' ? 'update' : 'build';
  if (isBuildRunning(cloud)) {
    return {
      state: 'running',
      key: `preview.${kind}Running`,
      min: Math.max(1, Math.round(age / 60_000)),
    } as const;
  }
  if (age >= freshMs) return undefined;
  if (cloud.status === 'ready') return { state: 'ready', key: `preview.${kind}Done` } as const;
  return cloud.status === 'failed' ? ({ state: 'failed', key: 'preview.buildFailed' } as const) : undefined;
}
