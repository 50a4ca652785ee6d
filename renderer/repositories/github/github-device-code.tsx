import './github.css';
import { useState } from 'react';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import { Button, LinkButton } from '../../ui/controls/button.tsx';
import { Working } from '../../ui/controls/tide.tsx';
import { useT } from '../../ui/language/locale.ts';

/** The code that the person enters on GitHub's page. */
export function GithubDeviceCode({
  code,
  uri,
  onCancel,
}: {
  code: string;
  uri: string;
  onCancel: () => void;
}) {
  const t = useT(publishMessages);
  const [copied, setCopied] = useState(true); // the main process did that when the sign-in began
  const copy = () =>
    navigator.clipboard.writeText(code).then(
      () => setCopied(true),
      () => setCopied(false),
    );
  const reopen = () => {
    setCopied(false);
    window.open(uri, '_blank', 'noopener');
  };
  return (
    <div className="github-code">
      <p>{t('gh.enterCode')}</p>
      <p className="ways">
        <code>{code}</code>
        <Button size="small" icon={copied ? 'tick' : 'copy'} onClick={copy}>
          {t(copied ? 'gh.copied' : 'gh.copy')}
        </Button>
      </p>
      <p className="ways muted">
        <Working />
        <span role="status">{t('gh.waiting')}</span>·
        <LinkButton onClick={reopen}>{t('gh.reopen')}</LinkButton>·
        <LinkButton look="quiet" onClick={onCancel}>
          {t('gh.cancel')}
        </LinkButton>
      </p>
    </div>
  );
}
