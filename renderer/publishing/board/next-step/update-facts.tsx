import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import type { CloudBuild } from '../../../../shared/records/publishing/cloud-app.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { ReleaseErrorText } from '../../../ui/errors/release-error-text.tsx';
import { dateTimeLabel } from '../../../ui/labels/dates.ts';
import { useT } from '../../../ui/language/locale.ts';
import { OutsideLink } from '../../../ui/links/outside-links.tsx';

interface UpdateFactsProps {
  build: CloudBuild;
  /** What Google Play answered when it was last sent. */
  failed?: string;
  /** Google Play's release steps, which stand below, tell its answer. */
  toldBelow: boolean;
  disabled: boolean;
  onRebuild(): void;
}

/** The version that waits to be sent. What to do with it, "Now" says above. */
export function UpdateFacts({ build, failed, toldBelow, disabled, onRebuild }: UpdateFactsProps) {
  const t = useT(publishMessages);
  const { version_name, version_code, finished_at, updated_at, log_url } = build;
  return (
    <>
      {failed && !toldBelow && (
        <div className="quote">
          <ReleaseErrorText raw={failed} />
        </div>
      )}
      <div className="line">
        <b>{`v${version_name} (${version_code})`}</b>
        <span className="muted">{dateTimeLabel(finished_at ?? updated_at)}</span>
        {log_url && (
          <OutsideLink className="last" href={log_url}>
            {t('pubb.log')}
          </OutsideLink>
        )}
        {failed !== undefined && (
          <Button
            className={log_url ? undefined : 'last'}
            size="small"
            disabled={disabled}
            onClick={onRebuild}
          >
            {t('pubb.rebuild')}
          </Button>
        )}
      </div>
    </>
  );
}
