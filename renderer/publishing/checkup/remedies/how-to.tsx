import { type ReactNode, useState } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import type { CheckItem } from '../../../../shared/records/publishing/publish-board.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { Working } from '../../../ui/controls/tide.tsx';
import { useT } from '../../../ui/language/locale.ts';

/** How to put an item right by hand: the link, and the text while that is open. */
export function useHowTo({ fix }: CheckItem) {
  const t = useT(publishMessages);
  const [open, setOpen] = useState(false);
  return {
    link: (
      <LinkButton look="quiet" aria-expanded={open} onClick={() => setOpen(!open)}>
        {t('pubb.fixSelf')}
      </LinkButton>
    ),
    text: open && fix && (
      <small className="pubb-how">
        {fix.howTo}
        {fix.files.length > 0 && ` (${fix.files.join(', ')})`}
      </small>
    ),
  };
}

/** Stands in place of a remedy's controls while it runs. */
export const AtWork = ({ children }: { children: ReactNode }) => (
  <span className="check-state" role="status">
    <Working />
    {children}
  </span>
);
