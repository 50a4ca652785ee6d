import { endpointMode } from '../../../shared/products/products.ts';
import { useT } from '../../common/language/locale.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import type { CloudAppState } from '../../publishing/pieces/hooks/use-cloud-app.ts';
import { GitSettingsPanel } from '../../repositories/panel/git-settings-panel.tsx';
import type { PanelProps } from '../frame/panel-props.ts';
import { PanelSection } from '../frame/panel-section.tsx';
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
