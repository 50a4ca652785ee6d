import './cloud-rows.css';
import type { ShareInvite } from '../../../shared/bridge/areas/sync.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { LinkButton } from '../../ui/controls/button.tsx';
import { CloseButton } from '../../ui/controls/close-button.tsx';
import { Icon } from '../../ui/icons/icon.tsx';
import { useT } from '../../ui/language/locale.ts';
import { patch, useStore } from '../../ui/store.ts';
import { cloud } from '../state/cloud.ts';
import { BackfillRow } from './backfill/backfill-row.tsx';
import { cloudMoreCount, dismissCloudHints, openCloudRestore } from './restore/restorable.ts';
import { respondInvite } from './sharing/invites.ts';

/** What waits in the cloud, above the products: invitations, and products of other computers. */
export function CloudRows() {
  const t = useT(workspaceMessages);
  const state = useStore(cloud);
  const { invites, dismissingHints, hintError, sidebarNotice } = state;
  const count = cloudMoreCount(state);
  return (
    <>
      {invites.map((invite) => (
        <InviteRow key={invite.id} invite={invite} />
      ))}
      {count > 0 && (
        <div className="cloud-row">
          <Icon name="cloud" size={14} />
          <button type="button" className="more" onClick={openCloudRestore}>
            {t('sidebar.cloudMore', { count })}
            <Icon name="arrow" size={12} />
          </button>
          <div className="ways">
            <LinkButton
              look="quiet"
              title={t('sidebar.cloudMoreDismissTitle')}
              disabled={dismissingHints}
              onClick={dismissCloudHints}
            >
              {t('sidebar.cloudMoreDismiss')}
            </LinkButton>
          </div>
        </div>
      )}
      {hintError && (
        <p className="cloud-row error" role="alert">
          <Icon name="alert" size={14} />
          {hintError}
        </p>
      )}
      {sidebarNotice ? (
        <div className="cloud-row told" role="status">
          <Icon name="info" size={14} />
          <p>{sidebarNotice}</p>
          <CloseButton onClick={() => patch(cloud, { sidebarNotice: undefined })} />
        </div>
      ) : (
        <BackfillRow />
      )}
    </>
  );
}

function InviteRow({ invite }: { invite: ShareInvite }) {
  const t = useT(workspaceMessages);
  const responding = useStore(cloud, (now) => now.respondingInvite);
  const isJoining = responding?.id === invite.id && responding.action === 'accept';
  const disabled = responding !== undefined;
  return (
    <div className="cloud-row invite">
      <Icon name="people" size={14} />
      <p>{t('share.invited', { name: invite.inviter_name, project: invite.project_name })}</p>
      <div className="ways">
        <LinkButton disabled={disabled} onClick={() => respondInvite(invite, 'accept')}>
          {t(isJoining ? 'share.joining' : 'share.join')}
        </LinkButton>
        <LinkButton look="quiet" disabled={disabled} onClick={() => respondInvite(invite, 'decline')}>
          {t('share.decline')}
        </LinkButton>
      </div>
    </div>
  );
}
