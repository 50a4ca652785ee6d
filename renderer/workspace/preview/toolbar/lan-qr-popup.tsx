import './lan-qr-popup.css';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { QrCode } from '../../../ui/icons/qr-code.tsx';
import { renderInlineMarkup } from '../../../ui/labels/inline-markup.tsx';
import { useT } from '../../../ui/language/locale.ts';

interface LanQrPopupProps {
  lanUrl: string;
  apiUrl: string | null;
  app: boolean;
  onClose(): void;
}

/** Brings the preview to a phone. It stays until it is closed, since the person is busy with the phone. */
export function LanQrPopup({ lanUrl, apiUrl, app, onClose }: LanQrPopupProps) {
  const t = useT(workspaceMessages);
  const target = app ? lanUrl.replace(/^http:/, 'exp:') : lanUrl;
  const title = t(app ? 'qr.appTitle' : 'qr.webTitle');
  const [beforeApi, afterApi] = t('qr.appBackend', { url: '{url}' }).split('{url}');
  return (
    <div className="qr-pop" role="dialog" aria-label={title}>
      <figure>
        <QrCode text={target} alt={t('qr.alt')} />
      </figure>
      <b>{title}</b>
      <ol className="numbered">
        {app && <li>{renderInlineMarkup(t('qr.appStep1'))}</li>}
        <li>{renderInlineMarkup(t('qr.sameWifi'))}</li>
        <li>{t(app ? 'qr.appStep3' : 'qr.webStep2')}</li>
        {app && apiUrl && (
          <li>
            {beforeApi}
            <code>{apiUrl}</code>
            {afterApi}
          </li>
        )}
      </ol>
      {app && <small>{t('qr.appNote')}</small>}
      <footer>
        <code>{target}</code>
        <LinkButton onClick={onClose}>{t('common.collapse')}</LinkButton>
      </footer>
    </div>
  );
}
