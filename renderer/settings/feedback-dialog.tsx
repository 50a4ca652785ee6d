import './settings.css';
import { useEffect, useState } from 'react';
import { workspaceMessages } from '../messages/workspace/workspace-messages.ts';
import { velmora } from '../ui/bridge.ts';
import { Button } from '../ui/controls/button.tsx';
import { Check, TextArea, TextField } from '../ui/controls/field.tsx';
import { Fold } from '../ui/controls/fold.tsx';
import { useAction } from '../ui/hooks/use-action.ts';
import { useLatest } from '../ui/hooks/use-latest.ts';
import { Icon } from '../ui/icons/icon.tsx';
import { useT } from '../ui/language/locale.ts';
import { Modal } from '../ui/modal/modal.tsx';
import { ErrorNotice } from '../ui/notices/notice.tsx';

const thanksMs = 1500;

export interface FeedbackDialogProps {
  projectId?: string;
  email: string;
  /** What is told about the product if the person agrees. */
  preview: string;
  onClose: () => void;
}

export function FeedbackDialog({ projectId, preview, onClose, ...given }: FeedbackDialogProps) {
  const t = useT(workspaceMessages);
  const [message, setMessage] = useState('');
  const [email, setEmail] = useState(given.email);
  const [includeContext, setIncludeContext] = useState(false);
  const [tooShort, setTooShort] = useState(false);
  const [sent, setSent] = useState(false);
  const { run, busy, error } = useAction(async () => {
    const words = message.trim();
    setTooShort(words.length < 2);
    if (words.length < 2) return;
    await velmora.feedbackSend({
      projectId,
      message: words,
      email: email.trim() || undefined,
      includeContext,
    });
    setSent(true);
  });

  const frame = { title: t('feedback.title'), className: 'feedback', onClose: busy ? undefined : onClose };
  if (sent)
    return (
      <Modal {...frame}>
        <Thanks onDone={onClose} />
      </Modal>
    );
  const actions = (
    <>
      <Button disabled={busy} onClick={onClose}>
        {t('confirm.cancel')}
      </Button>
      <Button look="primary" busy={busy} onClick={run}>
        {t('feedback.send')}
      </Button>
    </>
  );
  return (
    <Modal {...frame} actions={actions} closesBeside={!message.trim()}>
      <TextArea
        autoFocus
        rows={5}
        value={message}
        disabled={busy}
        placeholder={t('feedback.placeholder')}
        aria-label={t('feedback.placeholder')}
        error={tooShort && message.trim().length < 2 && t('feedback.tooShort')}
        onChange={({ target }) => setMessage(target.value)}
      />
      <TextField
        type="email"
        label={t('feedback.email')}
        value={email}
        disabled={busy}
        onChange={({ target }) => setEmail(target.value)}
      />
      <Check
        checked={includeContext}
        disabled={busy}
        onChange={({ target }) => setIncludeContext(target.checked)}
      >
        {t('feedback.includeContext')}
      </Check>
      {projectId && preview && (
        <Fold summary={t('feedback.preview')}>
          <pre>{preview}</pre>
        </Fold>
      )}
      <ErrorNotice error={error} />
    </Modal>
  );
}

function Thanks({ onDone }: { onDone: () => void }) {
  const t = useT(workspaceMessages);
  const done = useLatest(onDone);
  useEffect(() => {
    const timer = setTimeout(() => done.current(), thanksMs);
    return () => clearTimeout(timer);
  }, [done]);
  return (
    <p className="sent" role="status">
      <Icon name="check" size={22} />
      {t('feedback.sent')}
    </p>
  );
}
