import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { useT } from '../../../ui/language/locale.ts';
import { MenuItem } from '../../../ui/menus/menu.tsx';
import { useBusy } from '../../state/turns.ts';
import { startAndroidTestBuild, useBuildInfo } from './test-builds.ts';

/** An app's entries in the preview's menu. */
export function TestBuildItems({ project, onInstall }: { project: ProjectRecord; onInstall(): void }) {
  const t = useT(workspaceMessages);
  const { apk } = useBuildInfo(project.id);
  return (
    <>
      {apk && (
        <MenuItem icon="download" title={t('preview.phoneInstallHint')} onSelect={onInstall}>
          {t('preview.phoneInstall')}
        </MenuItem>
      )}
      <MenuItem
        icon="package"
        title={t(apk?.fingerprint ? 'preview.phoneBuildHotHint' : 'preview.phoneBuildHint')}
        disabled={useBusy()}
        onSelect={() => startAndroidTestBuild(project)}
      >
        {t('preview.phoneBuild')}
      </MenuItem>
    </>
  );
}
