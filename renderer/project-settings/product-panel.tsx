import { useState } from 'react';
import type { StorePlatform } from '../../shared/records/product-code.ts';
import { releaseMessages } from '../messages/release/release-messages.ts';
import { WebsiteSections } from '../publishing/website/website-sections.tsx';
import { useCloudApp } from '../release/cloud-app/use-cloud-app.ts';
import { WithDetail } from '../release/cloud-app/with-detail.tsx';
import { BuildList } from '../stores/panel/build-list.tsx';
import { disabledReasonOf } from '../stores/panel/state/panel-state.ts';
import { useStorePanel } from '../stores/panel/state/use-store-panel.ts';
import { StoreTab } from '../stores/panel/store-tab.tsx';
import { useT } from '../ui/language/locale.ts';
import { LoginNeeded } from '../ui/notices/login-needed.tsx';
import { PanelFrame } from '../ui/panel/panel-frame.tsx';
import type { PanelProps } from '../ui/panel/panel-props.ts';
import { SectionTabs, settingsHint } from '../ui/panel/section-tabs.tsx';
import { ProjectSettingsTab } from './project-settings-tab.tsx';

interface ProductPanelProps extends PanelProps {
  /** The app's store work is done on its publish board. */
  storeHidden: boolean;
  store?: StorePlatform;
  accountOpen?: boolean;
  unverified: boolean;
  /** Opens the dialog in which its website goes live, if it was brought in with one. */
  onGoLive?: () => void;
}

/** The management panel of an app. Give it the project's id as its key. */
export function ProductPanel(panel: ProductPanelProps) {
  const t = useT(releaseMessages);
  if (panel.loggedIn) return <SignedIn {...panel} />;
  return (
    <PanelFrame {...panel}>
      <LoginNeeded text={t('panel.needLoginBuild')} onLogin={panel.onLogin} />
    </PanelFrame>
  );
}

function SignedIn(props: ProductPanelProps) {
  const t = useT(releaseMessages);
  const { project, sharedFrom, storeHidden, initialSection, onGoLive } = props;
  const cloudApp = useCloudApp(project.id);
  const panel = useStorePanel(project);
  const [tab, setTab] = useState<'store' | 'settings'>(storeHidden || initialSection ? 'settings' : 'store');
  const tabs = [
    { key: 'store', label: t('tab.store'), hint: t('tabhint.store') },
    { key: 'settings', label: t('tab.settings'), hint: settingsHint(t, project) },
  ] as const;
  return (
    <PanelFrame
      {...props}
      wide={!storeHidden}
      foot={tab === 'settings' ? props.foot : undefined}
      busy={cloudApp.running ? 'busy.working' : undefined}
      disabledReason={disabledReasonOf(panel)}
    >
      {!storeHidden && <SectionTabs tabs={tabs} value={tab} onChange={setTab} />}
      {tab === 'store' ? (
        <StoreTab
          panel={panel}
          store={props.store}
          accountOpen={props.accountOpen}
          unverified={props.unverified}
        />
      ) : (
        <WithDetail cloudApp={cloudApp}>
          <ProjectSettingsTab
            {...props}
            cloudApp={cloudApp}
            otherWork={Boolean(panel.publishing)}
            extras={
              <>
                {onGoLive && (
                  <WebsiteSections projectId={project.id} {...{ cloudApp, sharedFrom, onGoLive }} />
                )}
                <BuildList panel={panel} />
              </>
            }
          />
        </WithDetail>
      )}
    </PanelFrame>
  );
}
