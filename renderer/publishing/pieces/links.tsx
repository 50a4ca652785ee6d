import type { ComponentProps } from 'react';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import { LinkButton } from '../../common/controls/button.tsx';
import { classes } from '../../common/controls/classes.ts';
import { useAction } from '../../common/hooks/use-action.ts';
import { useCopied } from '../../common/hooks/use-copied.ts';
import { useT } from '../../common/language/locale.ts';
import { basicMessages } from '../../messages/basic/basic-messages.ts';

/** Opens in the system's browser. */
export const OutsideLink = ({ className, ...link }: ComponentProps<'a'> & { href: string }) => (
  <a className={classes('link', className)} target="_blank" rel="noreferrer" {...link} />
);

export function CopyLink({ text, label }: { text: string; label?: string }) {
  const t = useT(basicMessages);
  const [copied, copy] = useCopied();
  const copying = useAction(copy);
  const failed = useT(publishMessages)('tfi.copyFail');
  return (
    <LinkButton aria-live="polite" onClick={() => copying.run(text)}>
      {copying.error ? failed : copied ? t('common.copied') : (label ?? t('common.copy'))}
    </LinkButton>
  );
}
