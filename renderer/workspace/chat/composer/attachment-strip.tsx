import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { RemoveButton } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { isImageAttachment } from '../../sending/queue/queue-rules.ts';
import { useOutbox } from '../../state/outbox.ts';
import { FileChip, Thumb } from '../attached.tsx';
import { removeAttachment } from './attachments.ts';

export function AttachmentStrip({ productId }: { productId: string }) {
  const t = useT(workspaceMessages);
  const attachments = useOutbox('attachments');
  const notice = useOutbox('attachNotice');
  if (attachments.length === 0 && !notice) return null;
  return (
    <div className="attachments">
      {attachments.map((attachment, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: pasted pictures all have the same name
        <div key={place} className="attachment">
          {isImageAttachment(attachment) ? (
            <Thumb src={attachment.dataUrl} alt={t('composer.imageAlt')} title={attachment.name} />
          ) : (
            <FileChip name={attachment.name} size={attachment.size} />
          )}
          <RemoveButton
            title={t('composer.removeImage')}
            aria-label={`${t('composer.removeImage')} ${attachment.name}`}
            onClick={() => removeAttachment(productId, attachment)}
          />
        </div>
      ))}
      {notice && <small role="status">{notice}</small>}
    </div>
  );
}
