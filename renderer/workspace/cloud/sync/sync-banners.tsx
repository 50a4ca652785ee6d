import './sync-banners.css';
import type { SyncStatus } from '../../../../shared/bridge/areas/sync.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { friendlyError } from '../../../ui/errors/friendly-error.ts';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Banner } from '../../../ui/notices/notice.tsx';
import { relativeTime } from '../../products/relative-time.ts';
import { useEndpoint } from '../../state/endpoint.ts';
import { useBusy } from '../../state/turns.ts';
import { usePulling, useShareLockedBy } from './share-lock.ts';
import { pullShared, retrySync } from './sync-status.ts';

/** How the selected project stands to its copy in the cloud, whenever that asks something of the person. */
export function SyncBanners() {
  const t = useT(workspaceMessages);
  const projectId = useEndpoint('projectId');
  const status = useEndpoint('syncState');
  const pullError = useEndpoint('pullError');
  const lockedBy = useShareLockedBy();
  const pulling = usePulling();
  if (!projectId || !status) return null;
  const { removed, behind, remote, shared, error, errorForUser } = status;
  return (
    <>
      {lockedBy !== undefined && (
        <Banner live icon="lock">
          {t('share.lockedBanner', { name: lockedBy })}
        </Banner>
      )}
      {removed && <Banner icon="people">{t('share.removed')}</Banner>}
      {behind && remote && !shared && <BehindBanner remote={remote} />}
      {pulling && shared && (
        <Banner live icon="download">
          {t('sync.pulling')}
        </Banner>
      )}
      {pullError && <FailureBanner reason={pullError} retry={pullShared} />}
      {!behind && !pullError && error && (
        <FailureBanner
          reason={friendlyError({ message: error, forUser: errorForUser })}
          retry={() => retrySync(projectId)}
        />
      )}
    </>
  );
}

function BehindBanner({ remote }: { remote: NonNullable<SyncStatus['remote']> }) {
  const t = useT(workspaceMessages);
  const time = relativeTime(remote.updatedAt, t);
  const device = remote.deviceName || t('sync.otherDevice');
  const pulling = usePulling();
  const busy = useBusy();
  const pull = (
    <Button look="primary" size="small" busy={pulling} disabled={busy} onClick={pullShared}>
      {t(pulling ? 'sync.pulling' : 'sync.pull')}
    </Button>
  );
  return (
    <Banner live tone="attention" icon="cloud" action={pull}>
      {remote.fromThisDevice ? t('sync.stillInCloud', { time }) : t('sync.behind', { device, time })}
      <small className="pull-hint">{t('sync.pullHint')}</small>
    </Banner>
  );
}

/** A retry that fails leaves the banner as it was. */
function FailureBanner({ reason, retry }: { reason: string; retry: () => Promise<void> }) {
  const t = useT(workspaceMessages);
  const { run, busy } = useAction(retry);
  const again = (
    <LinkButton disabled={busy} onClick={() => run()}>
      {t('usage.retry')}
    </LinkButton>
  );
  return (
    <Banner tone="danger" action={again}>
      {t('sync.error', { reason })}
    </Banner>
  );
}
