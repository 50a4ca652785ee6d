import './website.css';
import { useRef, useState } from 'react';
import { endpointMode } from '../../../shared/products/products.ts';
import type { CloudAppDetail } from '../../../shared/records/publishing/cloud-app.ts';
import { StageMark } from '../../common/controls/tide.tsx';
import { useT } from '../../common/language/locale.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { PanelFrame } from '../../project-settings/frame/panel-frame.tsx';
import type { PanelProps } from '../../project-settings/frame/panel-props.ts';
import { PanelSection } from '../../project-settings/frame/panel-section.tsx';
import { SectionTabs, settingsHint } from '../../project-settings/frame/section-tabs.tsx';
import { WithDetail } from '../../project-settings/frame/with-detail.tsx';
import { ProjectSettingsTab } from '../../project-settings/project-settings-tab.tsx';
import { GoLiveButton } from '../go-live/go-live-button.tsx';
import { useGoLiveHold } from '../go-live/use-go-live-hold.ts';
import { useCloudApp } from '../pieces/hooks/use-cloud-app.ts';
import { LoginNeeded } from '../pieces/notices.tsx';
import { DeploymentHistory } from './deployment-history.tsx';
import { CustomDomainSection } from './domain/custom-domain-section.tsx';
import { LiveUrlBox } from './live-url-box.tsx';
import { MakeAppSection } from './make-app-section.tsx';
import { PublishSection } from './publish-section.tsx';
import { useSlugSuggestion } from './use-slug-suggestion.ts';
import { useWebPublish } from './use-web-publish.ts';

interface WebPublishPanelProps extends PanelProps {
  /** `goLive` only publishes, and starts by itself; `manage` only has the settings; `inline` has both, as tabs. */
  mode: 'manage' | 'goLive' | 'inline';
  /** The agent's last turn ended in an error. */
  unverified?: boolean;
  /** Missing when the product has its app already. */
  onMakeApp?: (published: boolean) => void;
  /** The way to the publish button, from a panel that has none. */
  onGoLive?: () => void;
}

/** Puts a website online and looks after it there. Give it the project's id as its key. */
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
  const { project, mode, sharedFrom, onMakeApp } = panel;
  const cloudApp = useCloudApp(project.id);
  const name = useSlugSuggestion(project.name, project.slug);
  const hold = useGoLiveHold(project);
  const publish = useWebPublish(project.id, cloudApp, name, mode === 'goLive' && !hold);
  const [chosenTab, setTab] = useState<'publish' | 'settings'>(panel.initialSection ? 'settings' : 'publish');
  const tab = mode === 'inline' ? chosenTab : mode === 'goLive' ? 'publish' : 'settings';
  const busy = publish.publishing || cloudApp.running;
  const { detail = null } = cloudApp;
  const url = detail?.app.published_url;

  const domain = useRef<HTMLDetailsElement>(null);
  const showDomain = () => {
    domain.current?.setAttribute('open', '');
    domain.current?.scrollIntoView({ block: 'nearest' });
  };
  const goPublish = panel.onGoLive ?? (() => domain.current?.removeAttribute('open'));
  const extras = (
    <>
      {onMakeApp && !sharedFrom && (
        <MakeAppSection
          game={endpointMode(project) === 'game'}
          published={Boolean(url)}
          onMakeApp={onMakeApp}
        />
      )}
      <PanelSection
        ref={domain}
        title={t('tab.domain')}
        value={detail?.app.custom_domain}
        open={Boolean(detail?.app.custom_domain)}
      >
        {sharedFrom ? (
          <p className="muted">{t('domain.ownerOnly', { owner: sharedFrom })}</p>
        ) : (
          <CustomDomainSection
            projectId={project.id}
            published={detail !== null}
            onApp={cloudApp.takeApp}
            onGoPublish={goPublish}
          />
        )}
      </PanelSection>
      <DeploymentHistory deployments={detail?.deployments ?? []} />
    </>
  );
  const publishHint = [t('tab.domain'), t('tab.history'), ...(onMakeApp ? [t('tab.makeApp')] : [])].join(
    ' · ',
  );
  const tabs = [
    { key: 'publish', label: t('tab.publish'), hint: publishHint },
    { key: 'settings', label: t('tab.settings'), hint: settingsHint(t, project) },
  ] as const;
  return (
    <PanelFrame
      {...panel}
      wide
      status={detail && <LiveMark detail={detail} />}
      busy={publish.publishing ? 'busy.publishing' : busy ? 'busy.working' : undefined}
    >
      {mode === 'inline' && <SectionTabs tabs={tabs} value={tab} onChange={setTab} />}
      <WithDetail cloudApp={cloudApp}>
        {tab === 'publish' && (
          <PublishSection
            project={project}
            detail={detail}
            name={name}
            publish={publish}
            busy={busy}
            unverified={panel.unverified}
            onDomain={mode === 'inline' ? showDomain : undefined}
          />
        )}
        {tab === 'publish' && mode === 'inline' && extras}
        {mode === 'manage' && url && (
          <LiveUrlBox url={url}>
            {detail?.local?.changed && panel.onGoLive && (
              <GoLiveButton project={project} size="small" disabled={busy} onClick={panel.onGoLive}>
                {t('publish.republish')}
              </GoLiveButton>
            )}
          </LiveUrlBox>
        )}
        {tab === 'settings' && (
          <ProjectSettingsTab
            {...panel}
            cloudApp={cloudApp}
            otherWork={publish.publishing}
            extras={mode === 'manage' ? extras : undefined}
          />
        )}
      </WithDetail>
    </PanelFrame>
  );
}

function LiveMark({ detail }: { detail: CloudAppDetail }) {
  const t = useT(releaseMessages);
  if (detail.app.status !== 'published') return <StageMark stage="draft" label={t('publish.offline')} />;
  const behind = detail.local?.changed;
  return (
    <StageMark
      stage={behind ? 'changed' : 'live'}
      label={t(behind ? 'publish.liveChanged' : 'publish.live')}
    />
  );
}
