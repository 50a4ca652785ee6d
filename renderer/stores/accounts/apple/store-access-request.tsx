import { useEffect, useState } from 'react';
import type { StoreAccessEntry } from '../../../../shared/records/publishing/store-account.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { usePolling } from '../../../ui/hooks/time/use-polling.ts';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useLatest } from '../../../ui/hooks/use-latest.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import { mayAskForAccess } from './account-rules.ts';

/** Asks the holder of the hosted Apple account for its use, and notices the answer. */
export function StoreAccessRequest({ onAllowed }: { onAllowed(): void }) {
  const t = useT(releaseMessages);
  const [entry, setEntry] = useState<StoreAccessEntry>();
  const take = useLatest((entries: StoreAccessEntry[]) => {
    const found = entries.find((one) => one.platform === 'apple');
    setEntry(found);
    if (found?.status === 'allowed') onAllowed();
  });
  useEffect(() => {
    velmora.storeAccess().then(take.current, () => {}); // the poll asks again
  }, [take]);
  usePolling(() => velmora.storeAccess().then(take.current), 30_000);
  const apply = useAction(() => velmora.storeAccess('apple').then(take.current));

  if (!entry || entry.status === 'allowed') return null;
  const { status, owner } = entry;
  return (
    <div className="stack">
      <div className="acts">
        <p role="status">{t.word(`access.${status === 'none' ? 'intro' : status}`, { owner })}</p>
        {mayAskForAccess(entry) && (
          <Button look="soft" busy={apply.busy} onClick={() => apply.run()}>
            {t(status === 'none' ? 'access.apply' : 'access.again')}
          </Button>
        )}
      </div>
      <Failure error={apply.error} />
    </div>
  );
}
