import './dialogs.css';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { CloseButton } from '../../../ui/controls/close-button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { ModalFrame } from '../../../ui/modal/modal.tsx';
import { patch, useStore } from '../../../ui/store.ts';
import { useCanEditChat } from '../../conversation/can-edit-chat.ts';
import { dialogs } from '../../state/dialogs.ts';
import { useSelectedEndpoint } from '../../state/products.ts';
import { useBusy } from '../../state/turns.ts';
import { MemoryEditor } from './memory-editor.tsx';

/** What the chat opens over the workspace. */
export function ChatDialogs() {
  const { memoryEditor, lightbox } = useStore(dialogs);
  const selected = useSelectedEndpoint();
  const canEdit = useCanEditChat();
  const busy = useBusy();
  return (
    <>
      {memoryEditor && selected && (
        <MemoryEditor
          key={selected.id}
          project={selected}
          readOnly={busy || !canEdit}
          onClose={() => patch(dialogs, { memoryEditor: false })}
        />
      )}
      {lightbox && <Lightbox src={lightbox} onClose={() => patch(dialogs, { lightbox: undefined })} />}
    </>
  );
}

function Lightbox({ src, onClose }: { src: string; onClose: () => void }) {
  const t = useT(workspaceMessages);
  return (
    <ModalFrame className="lightbox-frame" label={t('lightbox.alt')} onClose={onClose}>
      <img className="lightbox" src={src} alt={t('lightbox.alt')} />
      <CloseButton onClick={onClose} />
    </ModalFrame>
  );
}
