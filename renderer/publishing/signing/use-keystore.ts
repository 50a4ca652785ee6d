import { useState } from 'react';
import type { KeystoreForm, KeystoreSummary } from '../../../shared/records/publishing/publishing.ts';
import { velmora } from '../../ui/bridge.ts';
import { useAction } from '../../ui/hooks/use-action.ts';
import { useLoaded } from '../../ui/hooks/use-loaded.ts';
import { generateKey, uploadKey } from './change-key.ts';

export type Keystore = ReturnType<typeof useKeystore>;

/** The upload key that the cloud keeps for the app. */
export function useKeystore(projectId: string) {
  const stored = useLoaded(projectId, () => velmora.publishKeystore(projectId));
  const [done, setDone] = useState<'pubs.uploaded' | 'pubs.generated'>();

  const { run, busy, error } = useAction(
    async (success: typeof done, change: () => Promise<KeystoreSummary | null>) => {
      setDone(undefined);
      const summary = await change();
      if (!summary) return false;
      if (stored.value) stored.replace(summary);
      else stored.reload();
      setDone(success);
      return true;
    },
  );

  return {
    summary: stored.value,
    busy,
    error,
    done,
    upload: (form: KeystoreForm) => run('pubs.uploaded', () => uploadKey(projectId, form)),
    generate: () => run('pubs.generated', () => generateKey(projectId)),
  };
}
