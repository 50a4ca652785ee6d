import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { useT } from '../../../common/language/locale.ts';
import { MenuItem } from '../../../common/menus/menu.tsx';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { useBusy } from '../../state/turns.ts';
import { changeBuildInfo, startAndroidTestBuild, useBuildInfo } from './test-builds.ts';

/** An app's entries in the preview's menu. */
export function TestBuildItems({ project }: { project: ProjectRecord }) {
  const t = useT(workspaceMessages);
  const { apk } = useBuildInfo(project.id);
  return (
    <>
      {apk && (
        <MenuItem
          icon="download"
          title={t('preview.phoneInstallHint')}
          onSelect={() => changeBuildInfo(project.id, { popupOpen: true })}
        >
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
