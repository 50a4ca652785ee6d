import type { ComponentProps } from 'react';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import { basicMessages } from '../../messages/basic/basic-messages.ts';
import { Button, LinkButton, type LinkButtonProps } from '../controls/button.tsx';
import { classes } from '../controls/classes.ts';
import { useAction } from '../hooks/use-action.ts';
import { useCopied } from '../hooks/use-copied.ts';
import { useT } from '../language/locale.ts';

/** Opens in the system's browser. */
export const OutsideLink = ({ className, ...link }: ComponentProps<'a'> & { href: string }) => (
  <a className={classes('link', className)} target="_blank" rel="noreferrer" {...link} />
);

/** The same as a button; filled where it is what comes next. */
export const OutsideButton = ({
  primary,
  ...link
}: ComponentProps<'a'> & { href: string; primary?: boolean }) => (
  <a className={classes('btn', primary && 'primary')} target="_blank" rel="noreferrer" {...link} />
);

interface Copied {
  text: string;
  label?: string;
}

function useCopying({ text, label }: Copied) {
  const t = useT(basicMessages);
  const [copied, copy] = useCopied();
  const copying = useAction(copy);
  const failed = useT(publishMessages)('tfi.copyFail');
  return {
    'aria-live': 'polite',
    onClick: () => copying.run(text),
    children: copying.error ? failed : copied ? t('common.copied') : (label ?? t('common.copy')),
  } as const;
}

export const CopyLink = ({ look, ...copied }: Copied & Pick<LinkButtonProps, 'look'>) => (
  <LinkButton look={look} {...useCopying(copied)} />
);
export const CopyButton = (copied: Copied) => <Button {...useCopying(copied)} />;
