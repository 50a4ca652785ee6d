import type { AppleAccountLock } from '../../../../shared/records/publishing/cloud-app.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Says } from '../../../ui/signs/sign.tsx';
import { lockProblemKey } from './account-rules.ts';
import { StoreAccessRequest } from './store-access-request.tsx';

interface LockProblemProps {
  lock?: AppleAccountLock;
  onManage?(): void;
  onAllowed(): void;
}

/** Nothing while the account that the app is tied to can be used. */
export function AppleLockProblem({ lock, onManage, onAllowed }: LockProblemProps) {
  const t = useT(releaseMessages);
  if (!lock?.locked || lock.usable) return null;
  return (
    <div className="apple-lock-problem" role="alert">
      <Says sign="failed" title={t(lockProblemKey(lock), { team: lock.teamId || '-' })}>
        {lock.reason === 'removed_from_shared' && <StoreAccessRequest onAllowed={onAllowed} />}
        {lock.mine && onManage && (
          <Button look="primary" onClick={onManage}>
            {t('apple.lock.rebind')}
          </Button>
        )}
      </Says>
    </div>
  );
}
