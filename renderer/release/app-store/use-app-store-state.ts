import { useCallback, useEffect, useState } from 'react';
import { fieldOf } from '../../../shared/as-object.ts';
import type { AppStoreState } from '../../../shared/records/publishing/app-store-release.ts';
import { velmora } from '../../ui/bridge.ts';
import { friendlyError } from '../../ui/errors/friendly-error.ts';
import { usePolling } from '../../ui/hooks/time/use-polling.ts';
import { makeProjectCache } from '../caches/project-cache.ts';

const isState = (stored: unknown): stored is AppStoreState =>
  typeof fieldOf(stored, 'stage') === 'string' && Array.isArray(fieldOf(stored, 'blockers'));

const appStoreCache = makeProjectCache('tova.appStore', isState);

function pollMs({ stage, privacyTask }: AppStoreState): number | undefined {
  if (stage === 'preparing' || privacyTask?.status === 'running') return 4000;
  if (stage === 'rejected') return 300_000;
  return stage === 'submitted' || stage === 'in_review' || stage === 'releasing' ? 60_000 : undefined;
}

/** An app's way through the App Store: the last known at once, the same in every view. `load` never fails. */
export function useAppStoreState(projectId: string, enabled = true) {
  const known = appStoreCache.useKnown(projectId);
  const [error, setError] = useState('');
  const load = useCallback(async () => {
    const entry = appStoreCache.entry(projectId);
    try {
      const state = await velmora.appStoreState(projectId);
      entry.set(state);
      setError('');
      return state;
    } catch (failure) {
      setError(friendlyError(failure));
      return undefined;
    }
  }, [projectId]);
  useEffect(() => {
    if (enabled) load();
  }, [enabled, load]);
  const state = enabled ? known?.value : undefined;
  const everyMs = state && pollMs(state);
  usePolling(load, everyMs ?? 0, everyMs !== undefined);
  return { state, error, load, fresh: known?.loadedAt !== undefined };
}
