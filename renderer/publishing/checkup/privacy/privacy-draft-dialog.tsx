import { useRef } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { TextArea } from '../../../ui/controls/field.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Modal } from '../../../ui/modal/modal.tsx';
import { Failure } from '../../../ui/notices/failure.tsx';
import { confirmMarkers } from '../open-points/confirm-markers.ts';
import { OpenPointList } from '../open-points/open-point-list.tsx';
import type { PrivacyDraft } from './privacy-drafts.ts';

const shortestPolicy = 80;

interface PrivacyDraftDialogProps {
  draft: PrivacyDraft;
  onEdit: (text: string) => void;
  onCancel: () => void;
  onRedo: () => void;
  onPublish: (text: string) => Promise<void>;
}

export function PrivacyDraftDialog({
  draft: { text, email },
  onEdit,
  onCancel,
  onRedo,
  onPublish,
}: PrivacyDraftDialogProps) {
  const t = useT(publishMessages);
  const area = useRef<HTMLTextAreaElement>(null);
  const { run, busy, error } = useAction(onPublish);
  const open = confirmMarkers(text).length;
  const unfit =
    (open > 0 && t('pubb.privacy.whyTodo', { n: open })) ||
    (text.trim().length < shortestPolicy && t('pubb.privacy.whyShort')) ||
    undefined;
  const title = t('pubb.privacy.draftTitle');
  const actions = (
    <>
      <Button look="ghost" disabled={busy} onClick={onCancel}>
        {t('pubb.privacy.cancel')}
      </Button>
      <Button disabled={busy} onClick={onRedo}>
        {t('pubb.privacy.redo')}
      </Button>
      <Button look="primary" busy={busy} title={unfit} disabled={Boolean(unfit)} onClick={() => run(text)}>
        {t('pubb.privacy.publish')}
      </Button>
    </>
  );
  return (
    <Modal
      title={title}
      className="privacy-draft"
      closesBeside={false}
      onClose={busy ? undefined : onCancel}
      actions={actions}
    >
      <p className="muted">{t('pubb.privacy.draftReview', { email })}</p>
      <OpenPointList text={text} area={area} disabled={busy} onChange={onEdit} />
      <TextArea
        ref={area}
        aria-label={title}
        rows={open > 0 ? 12 : 18}
        value={text}
        disabled={busy}
        onChange={(event) => onEdit(event.target.value)}
      />
      <Failure error={error} />
      {unfit && <small className="privacy-why">{unfit}</small>}
    </Modal>
  );
}
