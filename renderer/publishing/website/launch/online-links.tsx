import type { ProjectRecord } from '../../../../shared/records/project.ts';
import type { CloudAppDetail } from '../../../../shared/records/publishing/cloud-app.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import { useGoLiveHold } from '../../go-live/use-go-live-hold.ts';

interface OnlineLinksProps {
  project: ProjectRecord;
  detail: CloudAppDetail;
  /** Going live again is the main thing to do now, and has a button of its own. */
  isBehind: boolean;
  disabled?: boolean;
  onGoLive(): void;
}

/** What few people need of a website that is online. */
export function OnlineLinks({ project, detail, isBehind, disabled, onGoLive }: OnlineLinksProps) {
  const t = useT(releaseMessages);
  const hold = useGoLiveHold(project);
  const analytics = useAction(() => velmora.openConsole(`/dashboard/apps/${detail.app.id}/analytics`));
  return (
    <>
      <LinkButton look="quiet" title={t('panel.analyticsHint')} onClick={analytics.run}>
        <Icon name="chart" />
        {t('panel.analytics')}
      </LinkButton>
      {!isBehind && (
        <LinkButton look="quiet" disabled={disabled || hold !== undefined} title={hold} onClick={onGoLive}>
          {t('publish.republish')}
        </LinkButton>
      )}
      <Failure error={analytics.error} />
    </>
  );
}
