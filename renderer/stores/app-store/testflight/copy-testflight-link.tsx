import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { LinkButton } from '../../../common/controls/button.tsx';
import { useAction } from '../../../common/hooks/use-action.ts';
import { useCopied } from '../../../common/hooks/use-copied.ts';
import { Icon } from '../../../common/icons/icon.tsx';
import { useT } from '../../../common/language/locale.ts';

/** A failure stays until the next try: it shows the link, which takes a while to copy by hand. */
export function CopyTestflightLink({ url }: { url: string }) {
  const t = useT(publishMessages);
  const [copied, copy] = useCopied(3000);
  const copying = useAction(copy);
  if (copied)
    return (
      <span className="pub-passed" role="status">
        <Icon name="tick" />
        {t('pubb.copiedTfLink')}
      </span>
    );
  return (
    <>
      <LinkButton onClick={() => copying.run(url)}>{t('pubb.copyTfLink')}</LinkButton>
      {copying.error && (
        <small className="bad" role="alert">
          {t('pubb.copyTfLinkFail', { url })}
        </small>
      )}
    </>
  );
}
