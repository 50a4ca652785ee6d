import { basicMessages } from '../messages/basic/basic-messages.ts';
import { velmora } from '../ui/bridge.ts';
import { useLoaded } from '../ui/hooks/use-loaded.ts';
import { sentences } from '../ui/labels/sentences.ts';
import { useT } from '../ui/language/locale.ts';

/** `hint` says that a token is stored encrypted. Where this computer can't do that, `needs` says the rest of it. */
export function TokenHint({ hint, needs = '' }: { hint: string; needs?: string }) {
  const t = useT(basicMessages);
  const lasts = useLoaded('', velmora.authLasts);
  return lasts.value === false ? sentences(needs, t('common.tokenForgotten')) : hint;
}
