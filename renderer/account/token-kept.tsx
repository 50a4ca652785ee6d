import type { ReactNode } from 'react';
import { basicMessages } from '../messages/basic/basic-messages.ts';
import { velmora } from '../ui/bridge.ts';
import { useLoaded } from '../ui/hooks/use-loaded.ts';
import { useT } from '../ui/language/locale.ts';

/** What becomes of a token that is typed here; where this computer can keep it, `children` may say so in their words. */
export function TokenKept({ children }: { children?: ReactNode }) {
  const t = useT(basicMessages);
  const lasts = useLoaded('', velmora.authLasts);
  return lasts.value === false ? t('common.tokenForgotten') : (children ?? t('common.tokenKept'));
}
