import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { Button } from '../../ui/controls/button.tsx';
import { classes } from '../../ui/controls/classes.ts';
import { useAction } from '../../ui/hooks/use-action.ts';
import { useLatest } from '../../ui/hooks/use-latest.ts';
import { Icon } from '../../ui/icons/icon.tsx';
import { renderInlineMarkup } from '../../ui/labels/inline-markup.tsx';
import { useT } from '../../ui/language/locale.ts';
import { ErrorNotice } from '../../ui/notices/notice.tsx';
import { FolderScanHint } from '../scan/folder-scan-hint.tsx';
import { type FormProps, isArchive, withFolder } from './project-form.ts';

/** Where the code lies on this computer. The whole screen takes a drop; this only shows that it does. */
export function FolderBlock({ form, change, onPublishFolder }: FormProps) {
  const t = useT(workspaceMessages);
  const latest = useLatest(form);
  const pick = useAction(async (kind: 'folder' | 'archive') => {
    const path = await velmora.pickFolder(kind);
    if (path) change(withFolder(latest.current, path));
  });
  return (
    <>
      <div className={classes('dropzone', form.folder && 'filled')}>
        <Icon name="folder" />
        <span>
          {form.folder ? t('newProject.selected', { path: form.folder }) : t('newProject.dropzone')}
        </span>
        <Button size="small" onClick={() => pick.run('folder')}>
          {t('newProject.pickFolder')}
        </Button>
        <Button size="small" onClick={() => pick.run('archive')}>
          {t('newProject.pickArchive')}
        </Button>
      </div>
      {form.folder && form.mode === 'web' && !isArchive(form.folder) && (
        <FolderScanHint
          folder={form.folder}
          onPublish={onPublishFolder}
          materials={form.materials === form.folder}
          setMaterials={(on) => change({ materials: on ? form.folder : undefined })}
          setFolder={(folder) => change(withFolder(form, folder))}
        />
      )}
      <ErrorNotice error={pick.error} />
      <ol className="numbered small muted">
        <li>{renderInlineMarkup(t('newProject.folderStep1'))}</li>
        <li>{t('newProject.folderStep2')}</li>
        <li>{t('newProject.folderStep3')}</li>
      </ol>
    </>
  );
}
