import '../../pieces/pieces.css';
import { useState } from 'react';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { Caret } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { outsideAddresses } from '../../../ui/links/outside-addresses.ts';
import { useWizard } from '../wizard-context.ts';

interface ShareBlockProps {
  text: string;
  url?: string;
  disabled?: boolean;
  /** The words stand beside it already, with a button to copy them. */
  bare?: boolean;
}

const openOutside = (address: string) => window.open(address, '_blank', 'noreferrer');

/** Words to send to friends, and the ways to send them. */
export function ShareBlock({ text, url, disabled, bare }: ShareBlockProps) {
  const t = useT(releaseMessages);
  const { set, attempt } = useWizard();
  const [shown, setShown] = useState(true);
  const encoded = encodeURIComponent(text);

  const copy = (notice: string) => navigator.clipboard.writeText(text).then(() => set({ notice }));
  const toWechat = () =>
    attempt(async () => {
      await copy(t('release.shareWechatCopied'));
      // where it doesn't open, the notice already says what to do
      const answer = await velmora.openWechat().catch(() => undefined);
      if (answer?.opened) set({ notice: t('release.shareWechatOpened') });
    });

  return (
    <div className="release-share-block stack">
      {!bare && (
        <LinkButton look="quiet" aria-expanded={shown} onClick={() => setShown(!shown)}>
          <Caret open={shown} /> {t(shown ? 'release.shareHideText' : 'release.shareShowText')}
        </LinkButton>
      )}
      {!bare && shown && <p className="letter release-kit-text">{text}</p>}
      <fieldset className="acts" aria-label={t('release.shareTo')} disabled={disabled}>
        {!bare && (
          <Button size="small" onClick={() => attempt(() => copy(t('release.shareCopied')))}>
            {t('release.shareCopy')}
          </Button>
        )}
        <Button size="small" onClick={toWechat}>
          {t('release.shareWechat')}
        </Button>
        <Button size="small" onClick={() => openOutside(`${outsideAddresses.whatsAppShare}?text=${encoded}`)}>
          WhatsApp
        </Button>
        {url && (
          <Button
            size="small"
            onClick={() =>
              openOutside(`${outsideAddresses.telegramShare}?url=${encodeURIComponent(url)}&text=${encoded}`)
            }
          >
            Telegram
          </Button>
        )}
      </fieldset>
    </div>
  );
}
