import { storeAccountChoice } from '../../../release/progress/store-account.ts';
import { velmora } from '../../../ui/bridge.ts';
import { useLoaded } from '../../../ui/hooks/use-loaded.ts';
import { PlayReleaseWizard } from '../../google-play/play-release-wizard.tsx';
import { listProductionCandidates } from '../../google-play/rules/production-candidates.ts';
import { isAutoSubmitWaiting } from '../state/panel-state.ts';
import type { StorePanel } from '../state/use-store-panel.ts';
import { AccountLine, SettingsFold } from './settings-fold.tsx';
import { SubmissionNotices } from './submission-notices.tsx';

interface AndroidPaneProps {
  panel: StorePanel;
  inline: boolean;
  /** It stays in place, so that nothing typed is lost. */
  hidden: boolean;
  onAccount(): void;
}

export function AndroidPane({ panel, inline, hidden, onAccount }: AndroidPaneProps) {
  const { credentials, ownGoogle, hostedGoogle, googleReady, isEditor } = panel;
  // A mere look at "your own account" changes nothing: another account voids testers and approvals.
  const credential = storeAccountChoice(ownGoogle, hostedGoogle);
  const waits = isAutoSubmitWaiting(panel.auto.android);
  const submitting = panel.submitting || waits ? 'submitting' : undefined;
  // The first build makes the cloud app; before that there is no release to show.
  const hasBuilds = Boolean(panel.builds?.length);
  const linked = useLoaded(
    hasBuilds,
    async () => hasBuilds || (await velmora.cloudAppGet(panel.project.id)) !== null,
  );
  const hasCloudApp = hasBuilds || linked.value || linked.state === 'failed';
  return (
    <div className="store-pane" hidden={hidden}>
      {inline && googleReady && (
        <div className="store-strip">
          <AccountLine panel={panel} onAccount={onAccount} />
        </div>
      )}
      {!inline && <SettingsFold panel={panel} onAccount={onAccount} />}
      <SubmissionNotices panel={panel} />
      {hasCloudApp && (
        <PlayReleaseWizard
          project={panel.project}
          credential={credential}
          ownerName={credential === 'shared' ? hostedGoogle?.owner : undefined}
          running={panel.running || !googleReady || waits}
          onSubmit={panel.confirmSubmit}
          submission={panel.submission}
          readOnly={isEditor}
          projectOwner={panel.access?.owner}
          accountMissing={credentials !== undefined && !googleReady}
          prodBuilds={listProductionCandidates(panel.builds, panel.submissions)}
          onRebuild={panel.storePackage && !isEditor ? () => panel.rebuild() : undefined}
          busyReason={panel.building || panel.publishing ? 'building' : submitting}
        />
      )}
    </div>
  );
}
