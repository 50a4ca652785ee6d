import { Fragment } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import type { PublishPlatform } from '../../../../shared/records/product-code.ts';
import { storeAccountState } from '../../../release/progress/store-account.ts';
import { velmora } from '../../../ui/bridge.ts';
import { useLoaded } from '../../../ui/hooks/use-loaded.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Pill } from '../../../ui/lists/marks.tsx';

/** Rows for a list of facts: whose account each chosen store would be reached with. */
export function StoreAccountPills({
  targets,
  loggedIn,
}: {
  targets: readonly PublishPlatform[];
  loggedIn: boolean;
}) {
  const t = useT(publishMessages);
  const systems = targets.filter((target) => target !== 'web');
  const isWanted = loggedIn && systems.length > 0;
  const accounts = useLoaded(isWanted, async () =>
    isWanted ? Promise.all([velmora.storeCredList(), velmora.storeAccess()]) : undefined,
  );
  const [creds, access] = accounts.value ?? [];
  return systems.map((os) => {
    const state = storeAccountState(os, { creds, access });
    return (
      <Fragment key={os}>
        <dt>{t(os === 'ios' ? 'pubw.storeApple' : 'pubw.storeGoogle')}</dt>
        <dd>
          {isWanted && state === 'unknown' ? (
            <span className="muted" title={accounts.error || undefined}>
              {accounts.state === 'loading' ? '…' : '—'}
            </span>
          ) : (
            <Pill tone={state === 'own' || state === 'shared' ? 'success' : undefined}>
              {t(`pubw.acc.${state}`)}
            </Pill>
          )}
        </dd>
      </Fragment>
    );
  });
}
