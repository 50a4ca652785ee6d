import { useEffect, useState } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { LinkButton } from '../../../common/controls/button.tsx';
import { Icon } from '../../../common/icons/icon.tsx';
import { useT } from '../../../common/language/locale.ts';

const copiedMs = 3000;

/** A failure stays until the next try: it shows the link, which takes a while to copy by hand. */
export function CopyTestflightLink({ url }: { url: string }) {
  const t = useT(publishMessages);
  const [state, setState] = useState<'idle' | 'ok' | 'fail'>('idle');
  useEffect(() => {
    if (state !== 'ok') return;
    const timer = setTimeout(() => setState('idle'), copiedMs);
    return () => clearTimeout(timer);
  }, [state]);
  const copy = () =>
    navigator.clipboard.writeText(url).then(
      () => setState('ok'),
      () => setState('fail'),
    );
  if (state === 'ok')
    return (
      <span className="pub-passed" role="status">
        <Icon name="tick" />
        {t('pubb.copiedTfLink')}
      </span>
    );
  return (
    <>
      <LinkButton onClick={copy}>{t('pubb.copyTfLink')}</LinkButton>
      {state === 'fail' && (
        <small className="bad" role="alert">
          {t('pubb.copyTfLinkFail', { url })}
        </small>
      )}
    </>
  );
}
