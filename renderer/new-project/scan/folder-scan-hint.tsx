import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import { LinkButton } from '../../ui/controls/button.tsx';
import { useT } from '../../ui/language/locale.ts';
import { Notice } from '../../ui/notices/notice.tsx';
import { FolderScanNote } from './folder-scan-note.tsx';
import { joinPath } from './join-path.ts';
import { useFolderScan } from './use-folder-scan.ts';

interface FolderScanHintProps {
  folder: string;
  materials: boolean;
  setMaterials: (materials: boolean) => void;
  setFolder: (folder: string) => void;
  onPublish?: (folder: string) => void;
}

/** The note under the folder that a new website is to begin from. */
export function FolderScanHint({
  folder,
  materials,
  setMaterials,
  setFolder,
  onPublish,
}: FolderScanHintProps) {
  const t = useT(publishMessages);
  const scan = useFolderScan({ path: folder });
  if (materials) {
    const undo = <LinkButton onClick={() => setMaterials(false)}>{t('scan.undo')}</LinkButton>;
    return (
      <Notice icon="tick" live action={undo}>
        {t('scan.materialsOn')}
      </Notice>
    );
  }
  return (
    <FolderScanNote
      scan={scan}
      act={{
        publish: onPublish && ((dir) => onPublish(joinPath(folder, dir))),
        onlyDir: (dir) => setFolder(joinPath(folder, dir)),
        materials: () => setMaterials(true),
      }}
    />
  );
}
