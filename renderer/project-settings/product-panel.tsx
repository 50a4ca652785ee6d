import { useT } from '../common/language/locale.ts';
import { releaseMessages } from '../messages/release/release-messages.ts';
import { LoginNeeded } from '../publishing/pieces/notices.tsx';
import { useCloudApp } from '../publishing/pieces/use-cloud-app.ts';
import { PanelFrame } from './frame/panel-frame.tsx';
import type { PanelProps } from './frame/panel-props.ts';
import { WithDetail } from './frame/with-detail.tsx';
import { ProjectSettingsTab } from './project-settings-tab.tsx';

/** The management panel of an app. Give it the project's id as its key. */
export function ProductPanel(panel: PanelProps) {
  const t = useT(releaseMessages);
  if (panel.loggedIn) return <SignedIn {...panel} />;
  return (
    <PanelFrame {...panel} mode="manage">
      <LoginNeeded text={t('panel.needLoginBuild')} onLogin={panel.onLogin} />
    </PanelFrame>
  );
}

function SignedIn(panel: PanelProps) {
  const cloudApp = useCloudApp(panel.project.id);
  return (
    <PanelFrame {...panel} mode="manage" busy={cloudApp.running ? 'busy.working' : undefined}>
      <WithDetail cloudApp={cloudApp}>
        <ProjectSettingsTab {...panel} cloudApp={cloudApp} otherWork={false} />
      </WithDetail>
    </PanelFrame>
  );
}
