import '../../accounts/accounts.css';
import type { StoreCredential } from '../../../../shared/records/publishing/store-account.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { announceReleaseChange } from '../../../release/caches/release-change.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { AndroidPackageField } from '../../accounts/android-package-field.tsx';
import { AppleAccountBar } from '../../accounts/apple/apple-account-bar.tsx';
import { AppleAccountSection } from '../../accounts/apple/apple-account-section.tsx';
import { IosReleasePanel } from '../../app-store/panel/ios-release-panel.tsx';
import type { StorePanel } from '../state/use-store-panel.ts';
import { IosStorePane, IosViewOnly } from './ios-store-pane.tsx';

const appleAccounts = (panel: StorePanel) => ({
  own: panel.ownApple,
  hosted: panel.hostedApple,
  lock: panel.appleAccount,
  onCredentials(credentials: StoreCredential[]) {
    panel.setCredentials(credentials);
    announceReleaseChange(panel.project.id);
  },
});

/** Account, TestFlight and the App Store. While hidden it stays in place, so that nothing typed is lost. */
export function IosPane({
  panel,
  hidden,
  onAccount,
}: {
  panel: StorePanel;
  hidden: boolean;
  onAccount(): void;
}) {
  return (
    <div className="store-pane" hidden={hidden}>
      {panel.isEditor && <IosViewOnly panel={panel} />}
      {panel.isOwner && panel.appleReady && (
        <>
          <div className="store-block slim">
            <AppleAccountBar {...appleAccounts(panel)} onManage={onAccount} />
          </div>
          <IosStorePane panel={panel} />
          {/* The first build makes the cloud app; before that there is no release to show. */}
          {Boolean(panel.builds?.length) && (
            <IosReleasePanel projectId={panel.project.id} disabled={panel.running} />
          )}
        </>
      )}
    </div>
  );
}

interface SettingsProps {
  panel: StorePanel;
  canLeave: boolean;
  onBack(): void;
  onAndroid(): void;
}

export function AppleAccountSettings({ panel, canLeave, onBack, onAndroid }: SettingsProps) {
  const t = useT(releaseMessages);
  const { project, running, ownApple } = panel;
  return (
    <section
      id="store-account-settings"
      className="store-account stack airy"
      aria-label={t('store.accountSettings')}
    >
      <AppleAccountSection {...appleAccounts(panel)} {...{ project, running, onAndroid }} />
      <div className="lines">
        <AndroidPackageField
          projectId={project.id}
          locked={panel.packageLocked}
          disabled={running}
          onSaved={() => announceReleaseChange(project.id)}
        />
      </div>
      <div className="acts">
        {/* until the person's own account is connected, the section has the filled button */}
        <Button look={ownApple ? 'primary' : 'plain'} disabled={!canLeave} onClick={onBack}>
          {t('store.backToRelease')}
        </Button>
      </div>
    </section>
  );
}
