import './preview-error-banner.css';
import { useState } from 'react';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { Button, IconButton } from '../../../ui/controls/button.tsx';
import { Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { sendMessage } from '../../sending/send-message.ts';
import { type PreviewError, useEndpoint } from '../../state/endpoint.ts';
import { useBusy } from '../../state/turns.ts';
import { clearPreviewErrors, restartPreview } from '../preview-actions.ts';
import { errorHeadline, fixErrorsPrompt } from './preview-errors.ts';

/** Once dismissed, it comes back with the next new error. */
export function PreviewErrorBanner({ app }: { app: boolean }) {
  const t = useT(workspaceMessages);
  const errors = useEndpoint('previewErrors');
  const busy = useBusy();
  const [dismissed, setDismissed] = useState<readonly PreviewError[]>();
  if (!errors?.length || errors === dismissed) return null;
  const fix = () => {
    clearPreviewErrors();
    void sendMessage(fixErrorsPrompt(errors));
  };
  return (
    <div className="preview-err-banner" role="alert">
      <Icon name="alert" />
      <p>
        <b>{t('preview.errTitle')}</b>
        <small className="cut" title={errors.map(({ message }) => message).join('\n')}>
          {errorHeadline(errors)}
        </small>
      </p>
      <div>
        <Button size="small" look="primary" onClick={restartPreview}>
          {t(app ? 'preview.errRestart' : 'preview.errRestartWeb')}
        </Button>
        <Button size="small" disabled={busy} onClick={fix}>
          {t('preview.fixWithTova')}
        </Button>
      </div>
      <IconButton
        icon="x"
        size="small"
        title={t('preview.errDismiss')}
        onClick={() => setDismissed(errors)}
      />
    </div>
  );
}
