import '../../pieces/pieces.css';
import { useState } from 'react';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { friendlyError } from '../../../ui/errors/friendly-error.ts';
import { Caret } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { outsideAddresses } from '../../../ui/links/outside-addresses.ts';
import { useWizard } from '../wizard-context.ts';

interface ShareBlockProps {
  text: string;
  url?: string;
  disabled?: boolean;
  showText?: boolean;
  showCopy?: boolean;
}

const openOutside = (address: string) => window.open(address, '_blank', 'noreferrer');

/** Words to send to friends, and the ways to send them. */
export function ShareBlock({ text, url, disabled, showText = true, showCopy = true }: ShareBlockProps) {
  const t = useT(releaseMessages);
  const { set } = useWizard();
  const [shown, setShown] = useState(true);
  const encoded = encodeURIComponent(text);

  async function copy(notice: string): Promise<boolean> {
    try {
      await navigator.clipboard.writeText(text);
      set({ notice });
      return true;
    } catch (failure) {
      set({ error: friendlyError(failure) });
      return false;
    }
  }

  async function toWechat() {
    if (!(await copy(t('release.shareWechatCopied')))) return;
    // where it doesn't open, the notice already says what to do
    const answer = await velmora.openWechat().catch(() => undefined);
    if (answer?.opened) set({ notice: t('release.shareWechatOpened') });
  }

  return (
    <div className="release-share-block">
      {showText && (
        <LinkButton look="quiet" aria-expanded={shown} onClick={() => setShown(!shown)}>
          <Caret open={shown} /> {t(shown ? 'release.shareHideText' : 'release.shareShowText')}
        </LinkButton>
      )}
      {showText && shown && <p className="letter release-kit-text">{text}</p>}
      <fieldset className="acts" aria-label={t('release.shareTo')} disabled={disabled}>
        {showCopy && (
          <Button size="small" onClick={() => copy(t('release.shareCopied'))}>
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
