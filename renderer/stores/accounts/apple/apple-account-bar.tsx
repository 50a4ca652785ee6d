import './apple-account.css';
import type { AppleAccountLock } from '../../../../shared/records/publishing/cloud-app.ts';
import type { StoreCredential } from '../../../../shared/records/publishing/store-account.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { storeAccountChoice } from '../../../release/progress/store-account.ts';
import { velmora } from '../../../ui/bridge.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import { dotted } from '../../pieces/release-words.ts';
import { type OnCredentials, useCredentialChange } from '../credential-controls.tsx';
import { AppleLockProblem } from './apple-lock-problem.tsx';

export interface AppleAccounts {
  /** The person's own, and the hosted one. */
  own?: StoreCredential;
  hosted?: StoreCredential;
  lock?: AppleAccountLock;
  /** The lock may have changed with them. */
  onCredentials: OnCredentials;
}

/** Which account the app is released with. Once it has been published, that can't be switched. */
export function AppleAccountBar({
  own,
  hosted,
  lock,
  onCredentials,
  onManage,
}: AppleAccounts & { onManage(): void }) {
  const t = useT(releaseMessages);
  const change = useCredentialChange(onCredentials);
  const locked = lock?.locked === true;
  const used = storeAccountChoice(own, hosted, lock) ?? 'shared';
  const canChoose = own && hosted;
  const switchHint = t(locked ? 'apple.lock.switchOff' : 'apple.switchHint');
  const hint = dotted((used === 'own' ? own : hosted)?.label, canChoose && switchHint);
  return (
    <div className="apple-using stack">
      <div className="acts">
        <p>
          <Icon name={locked ? 'lock' : 'store'} /> <b>{t(`apple.${locked ? 'lock' : 'using'}.${used}`)}</b>
        </p>
        {canChoose && (
          <LinkButton
            disabled={locked || change.busy}
            title={locked ? switchHint : undefined}
            onClick={() => change.run(() => velmora.applePreferShared(used === 'own'))}
          >
            {t(used === 'own' ? 'apple.switchToShared' : 'apple.switchToOwn')}
          </LinkButton>
        )}
        <LinkButton onClick={onManage}>{t('store.accountManage')}</LinkButton>
      </div>
      {hint && <p className="remark">{hint}</p>}
      <Failure error={change.error} />
      <AppleLockProblem
        lock={lock}
        onManage={onManage}
        onAllowed={() => change.run(() => velmora.storeCredList())}
      />
    </div>
  );
}
