import { useState } from 'react';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import type { KeystoreForm, KeystoreSummary } from '../../../shared/records/publishing.ts';
import { velmora } from '../../common/bridge.ts';
import { useAction } from '../../common/hooks/use-action.ts';
import { useLoaded } from '../../common/hooks/use-loaded.ts';
import { useT } from '../../common/language/locale.ts';
import { confirm } from '../../common/modal/confirm.tsx';

export type Keystore = ReturnType<typeof useKeystore>;

/** The upload key that the cloud keeps for the app. */
export function useKeystore(projectId: string) {
  const t = useT(publishMessages);
  const stored = useLoaded(projectId, () => velmora.publishKeystore(projectId));
  const [done, setDone] = useState<'pubs.uploaded' | 'pubs.generated'>();

  const { run, busy, error } = useAction(
    async (success: typeof done, change: (replace: boolean) => Promise<KeystoreSummary | null>) => {
      setDone(undefined);
      // Asked anew: a build may have made a key since this was drawn.
      const { exists } = await velmora.publishKeystore(projectId);
      const summary = await change(exists);
      if (!summary) return false;
      if (stored.value) stored.replace(summary);
      else stored.reload();
      setDone(success);
      return true;
    },
  );

  const mayReplace = () =>
    confirm({
      title: t('pubs.replaceTitle'),
      body: t('pubs.replaceBody'),
      ok: t('pubs.replaceOk'),
      danger: true,
    });

  return {
    summary: stored.value,
    busy,
    error,
    done,
    upload: (form: KeystoreForm) =>
      run('pubs.uploaded', (replace) => velmora.publishUploadKeystore(projectId, { ...form, replace })),
    generate: () =>
      run('pubs.generated', async (replace) =>
        replace && !(await mayReplace()) ? null : velmora.publishGenerateKey(projectId, replace),
      ),
  };
}
