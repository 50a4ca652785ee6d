import { useRef } from 'react';
import { Button } from '../../common/controls/button.tsx';
import { useT } from '../../common/language/locale.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { parkedAtMost } from '../parked-attachments.ts';

interface AttachButtonProps {
  files: readonly File[];
  onFiles: (files: File[]) => void;
}

/** A new choice replaces the one before. */
export function AttachButton({ files, onFiles }: AttachButtonProps) {
  const t = useT(workspaceMessages);
  const chooser = useRef<HTMLInputElement>(null);
  return (
    <>
      <Button
        look="ghost"
        icon="paperclip"
        title={files.map(({ name }) => name).join('\n') || undefined}
        onClick={() => chooser.current?.click()}
      >
        {files.length > 0 ? t('start.attached', { n: files.length }) : t('start.attach')}
      </Button>
      <input
        ref={chooser}
        type="file"
        hidden
        multiple
        accept="image/*,.pdf,.txt,.md,.csv,.json"
        onChange={({ target }) => {
          onFiles([...(target.files ?? [])].slice(0, parkedAtMost));
          target.value = ''; // or the same files could not be chosen again
        }}
      />
    </>
  );
}
