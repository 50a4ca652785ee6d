import { attachmentsPerMessage } from '../../../../shared/attachments.ts';
import { usePulling, useShareLockedBy } from '../../cloud/sync/share-lock.ts';
import './composer.css';
import { useEffect } from 'react';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { IconButton } from '../../../ui/controls/button.tsx';
import { classes } from '../../../ui/controls/classes.ts';
import { friendlyError } from '../../../ui/errors/friendly-error.ts';
import { useDropZone } from '../../../ui/hooks/use-drop-zone.ts';
import { Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { useStore } from '../../../ui/store.ts';
import { clearPickedElement } from '../../preview/preview-actions.ts';
import { focusComposer } from '../../sending/focus-composer.ts';
import { pickedLabel } from '../../sending/picked-context.ts';
import { takeBackQueued } from '../../sending/queue/take-back-queued.ts';
import { sendMessage } from '../../sending/send-message.ts';
import { sendNow, stopTurn } from '../../sending/stop-turn.ts';
import { chat } from '../../state/chat.ts';
import { useEndpoint } from '../../state/endpoint.ts';
import { changeOutbox, useOutbox } from '../../state/outbox.ts';
import { useSelectedProduct } from '../../state/products.ts';
import { useBusy } from '../../state/turns.ts';
import { isComposerShortcut, isInOverlay } from '../keys.ts';
import { AttachmentStrip } from './attachment-strip.tsx';
import { addAttachments } from './attachments.ts';
import { ComposerInput, SendButton } from './composer-input.tsx';
import { ComposerNote } from './composer-note.tsx';
import { QueueCard } from './queue-card.tsx';

/** One sheet that grows upwards; all that lies on it is still the person's. */
export function Composer() {
  const productId = useSelectedProduct()?.id;
  const busy = useBusy();
  const queue = useOutbox('queue');
  const { dropping, handlers } = useDropZone(addAttachments);
  useComposerShortcut();
  return (
    <div className={classes('composer-wrap', dropping && 'dropping')} {...handlers}>
      <ComposerNote />
      <div className="sheet" data-hint="composer" data-words="">
        <QueueCard items={queue} busy={busy} onSendNow={sendNow} onTakeBack={takeBackQueued} />
        <PickedChip />
        {productId && <AttachmentStrip productId={productId} />}
        <InputRow productId={productId} busy={busy} />
      </div>
    </div>
  );
}

function InputRow({ productId, busy }: { productId?: string; busy: boolean }) {
  const t = useT(workspaceMessages);
  const attached = useOutbox('attachments').length;
  // Not while the chat is read again after a turn: a disabled input would lose the keyboard, and with it
  // the word that an input method is putting together.
  const closed = useStore(chat, (now) => now.chatLoadError !== undefined) || !productId;
  // The words can be written meanwhile, and are sent when it is this person's turn again.
  const lockedBy = useShareLockedBy();
  const mustWait = usePulling() || lockedBy !== undefined;
  const send = () => {
    if (!mustWait) void sendMessage();
  };
  return (
    <div className="composer product-composer">
      {productId && (
        <IconButton
          icon="paperclip"
          title={t('composer.attachTitle')}
          aria-label={t('composer.attach')}
          disabled={attached >= attachmentsPerMessage}
          onClick={() => chooseFiles(productId)}
        />
      )}
      <div className="writing">
        <ComposerInput disabled={closed} onSend={send} />
        {busy && (
          <span className="short-placeholder cut" aria-hidden="true">
            {t('composer.placeholderBusyShort')}
          </span>
        )}
      </div>
      {busy && (
        <IconButton
          icon="square"
          className="stop"
          title={t('composer.stopTitle')}
          aria-label={t('common.stop')}
          onClick={() => stopTurn()}
        />
      )}
      <SendButton
        blocked={closed || mustWait}
        hasAttachments={attached > 0}
        title={t(busy ? 'composer.steerTitle' : 'composer.sendTitle')}
        onClick={send}
      >
        {t('composer.send')}
      </SendButton>
    </div>
  );
}

async function chooseFiles(productId: string): Promise<void> {
  try {
    await addAttachments(await velmora.pickImages(), productId);
  } catch (failure) {
    changeOutbox(productId, { attachNotice: friendlyError(failure) });
  }
}

/** The element of the preview that the next message is about. */
function PickedChip() {
  const t = useT(workspaceMessages);
  const picked = useEndpoint('pickedElement');
  if (!picked) return null;
  const words = pickedLabel(picked, t);
  return (
    <div className="picked">
      <Icon name="pointer" />
      <span className="cut" title={words}>
        {words}
      </span>
      <IconButton icon="x" size="small" title={t('picker.clear')} onClick={clearPickedElement} />
    </div>
  );
}

function useComposerShortcut(): void {
  useEffect(() => {
    const press = (event: KeyboardEvent) => {
      if (!isComposerShortcut(event) || isInOverlay(event)) return;
      event.preventDefault();
      focusComposer();
    };
    window.addEventListener('keydown', press);
    return () => window.removeEventListener('keydown', press);
  }, []);
}
