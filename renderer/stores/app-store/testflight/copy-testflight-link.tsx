import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useCopied } from '../../../ui/hooks/use-copied.ts';
import { Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';

/** A failure stays until the next try: it shows the link, which takes a while to copy by hand. */
export function CopyTestflightLink({ url }: { url: string }) {
  const t = useT(publishMessages);
  const [copied, copy] = useCopied(3000);
  const copying = useAction(copy);
  if (copied)
    return (
      <span className="all-well" role="status">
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
