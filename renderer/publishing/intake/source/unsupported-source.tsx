import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { type MigrateHandoff, setHandoff } from '../../../new-project/handoff.ts';
import { FolderScanNote } from '../../../new-project/scan/folder-scan-note.tsx';
import { joinPath } from '../../../new-project/scan/join-path.ts';
import { useFolderScan } from '../../../new-project/scan/use-folder-scan.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import type { ImportWizardModel } from '../use-publish-wizard.ts';

interface UnsupportedSourceProps {
  wizard: ImportWizardModel;
  /** Names the staged copy. */
  token: string;
  onMigrate(): void;
}

/** Nothing in the copy can be published as it is: what it holds instead, and the ways on. */
export function UnsupportedSource({ wizard: { form, setForm }, token, onMigrate }: UnsupportedSourceProps) {
  const t = useT(publishMessages);
  const scan = useFolderScan({ token });
  const isFolder = form.origin === 'folder';
  function migrate(dir: string, materials?: boolean): void {
    const code: MigrateHandoff = isFolder ? { folder: joinPath(form.folder, dir) } : { git: form.repo.url };
    setHandoff({ migrate: { ...code, materials } });
    onMigrate();
  }
  return (
    <div className="stack">
      <b>{t('pubw.unsupported')}</b>
      <p className="muted">{t('pubw.unsupportedHint')}</p>
      <FolderScanNote
        scan={scan}
        act={{
          publish: isFolder ? (dir) => setForm({ folder: joinPath(form.folder, dir) }) : undefined,
          onlyDir: migrate,
          materials: () => migrate('.', true),
        }}
      />
      <p>
        <Button onClick={() => migrate('.')}>{t('pubw.migrate')}</Button>
      </p>
    </div>
  );
}
