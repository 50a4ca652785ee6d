import './website.css';
import { useState } from 'react';
import { endpointMode } from '../../../shared/products/products.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { ProjectSettingsTab } from '../../project-settings/project-settings-tab.tsx';
import { useCloudApp } from '../../release/cloud-app/use-cloud-app.ts';
import { useWorkInFlight } from '../../release/cloud-app/use-work-in-flight.ts';
import { WithDetail } from '../../release/cloud-app/with-detail.tsx';
import { useT } from '../../ui/language/locale.ts';
import { LoginNeeded } from '../../ui/notices/login-needed.tsx';
import { PanelFrame } from '../../ui/panel/panel-frame.tsx';
import type { PanelProps } from '../../ui/panel/panel-props.ts';
import { GoLiveButton } from '../go-live/go-live-button.tsx';
import { LiveMark } from './live-mark.tsx';
import { LiveUrlBox } from './live-url-box.tsx';
import { MakeAppSection } from './make-app-section.tsx';
import { WebsiteSections } from './website-sections.tsx';

interface WebPublishPanelProps extends PanelProps {
  /** Missing when the product has its app already. */
  onMakeApp?: () => void;
  /** Opens the dialog in which it goes live. */
  onGoLive: () => void;
}

/** Looks after a website that is or will be online. Give it the project's id as its key. */
export function WebPublishPanel(panel: WebPublishPanelProps) {
  const t = useT(releaseMessages);
  if (panel.loggedIn) return <SignedIn {...panel} />;
  return (
    <PanelFrame {...panel}>
      <LoginNeeded text={t('panel.needLoginPublish')} onLogin={panel.onLogin} />
    </PanelFrame>
  );
}

function SignedIn(panel: WebPublishPanelProps) {
  const t = useT(releaseMessages);
  const { project, sharedFrom, onMakeApp, onGoLive } = panel;
  const cloudApp = useCloudApp(project.id);
  const [publishing, setPublishing] = useState(false);
  useWorkInFlight(project.id, ({ finished }) => setPublishing(!finished));
  const busy = publishing || cloudApp.running;
  const { detail = null } = cloudApp;
  const url = detail?.app.published_url;
  const extras = (
    <>
      {onMakeApp && !sharedFrom && (
        <MakeAppSection
          game={endpointMode(project) === 'game'}
          published={cloudApp.isUnread ? undefined : Boolean(url)}
          onMakeApp={onMakeApp}
        />
      )}
      <WebsiteSections projectId={project.id} {...{ cloudApp, sharedFrom, onGoLive }} />
    </>
  );
  return (
    <PanelFrame
      {...panel}
      wide
      status={detail && <LiveMark detail={detail} />}
      busy={publishing ? 'busy.publishing' : busy ? 'busy.working' : undefined}
    >
      <WithDetail cloudApp={cloudApp}>
        {url && (
          <LiveUrlBox url={url}>
            {detail?.local?.changed && (
              <GoLiveButton project={project} size="small" disabled={busy} onClick={onGoLive}>
                {t('publish.republish')}
              </GoLiveButton>
            )}
          </LiveUrlBox>
        )}
        <ProjectSettingsTab {...panel} cloudApp={cloudApp} otherWork={publishing} extras={extras} />
      </WithDetail>
    </PanelFrame>
  );
}
