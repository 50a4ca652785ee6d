import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { useWizard } from '../wizard-context.ts';

/** How the cloud's client refuses to write while it only replays. */
const replayRefusal = '预演模式';

/** Saving is a note: unsaved, failed, or saved but not in Google Play. */
export function UnsavedNotice() {
  const t = useT(releaseMessages);
  const { dirty, saveFailed, remote, readOnly, isBusy, workflow, flush, saveNow } = useWizard();
  const { stale, pending } = workflow.listingPush ?? {};
  if (saveFailed.includes(replayRefusal)) return null;
  if (dirty && saveFailed && !remote)
    return (
      <p className="remark release-unsaved" role="alert">
        <LinkButton look="danger" title={saveFailed} onClick={flush}>
          {t('release.autosaveFailed')}
        </LinkButton>
      </p>
    );
  if (dirty) return <p className="remark release-unsaved">{t('release.unsaved')}</p>;
  if (readOnly || !stale || pending || workflow.playAppMissing) return null;
  return (
    <p className="remark" role="status">
      {t('release.listingStale')}{' '}
      <LinkButton disabled={isBusy} onClick={saveNow}>
        {t('release.listingStalePush')}
      </LinkButton>
    </p>
  );
}
