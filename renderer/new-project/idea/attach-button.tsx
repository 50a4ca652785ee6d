import { attachmentsPerMessage } from '../../../shared/attachments.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { Button, IconButton } from '../../ui/controls/button.tsx';
import { useFilePicker } from '../../ui/controls/input/use-file-picker.tsx';
import { useT } from '../../ui/language/locale.ts';

interface AttachButtonProps {
  files: readonly File[];
  onFiles: (files: readonly File[]) => void;
}

/** A new choice replaces the one before. */
export function AttachButton({ files, onFiles }: AttachButtonProps) {
  const t = useT(workspaceMessages);
  const picker = useFilePicker((_first, all) => onFiles(all.slice(0, attachmentsPerMessage)), {
    accept: '*/*', // as with every later message
    multiple: true,
  });
  return (
    <>
      <Button
        look="ghost"
        icon="paperclip"
        title={files.map(({ name }) => name).join('\n') || undefined}
        onClick={picker.open}
      >
        {files.length > 0 ? t('start.attached', { n: files.length }) : t('start.attach')}
      </Button>
      {files.length > 0 && (
        <IconButton icon="x" size="small" title={t('composer.removeImage')} onClick={() => onFiles([])} />
      )}
      {picker.input}
    </>
  );
}
