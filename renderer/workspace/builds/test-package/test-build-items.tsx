import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { useT } from '../../../common/language/locale.ts';
import { MenuItem } from '../../../common/menus/menu.tsx';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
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
