import { endpointMode } from '../../../shared/products/products.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import type { CloudAppState } from '../../release/cloud-app/use-cloud-app.ts';
import { GitSettingsPanel } from '../../repositories/panel/git-settings-panel.tsx';
import { useT } from '../../ui/language/locale.ts';
import type { PanelProps } from '../../ui/panel/panel-props.ts';
import { PanelSection } from '../../ui/panel/panel-section.tsx';
import { gitRemoteLabel, isOfOtherCloud } from '../git-remote-label.ts';

export function RepositorySection(props: PanelProps & { cloudApp: CloudAppState }) {
  const t = useT(releaseMessages);
  const { project, cloudApp, cloudUrl, initialSection, onRepositoryChanged } = props;
  const address = project.git?.url ?? cloudApp.detail?.app.git_repo;
  const linked = address ? gitRemoteLabel(address) : t('settings.gitOff');
  return (
    <PanelSection
      title={t('tab.git')}
      value={isOfOtherCloud(project.git, cloudUrl) ? t('settings.gitOtherEnv') : linked}
      open={initialSection === 'git'}
    >
      <GitSettingsPanel
        project={project}
        isApp={endpointMode(project) === 'app'}
        onChanged={(code) => {
          cloudApp.reload();
          onRepositoryChanged?.(code);
        }}
      />
    </PanelSection>
  );
}
