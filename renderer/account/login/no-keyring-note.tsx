import { basicMessages } from '../../messages/basic/basic-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { useLoaded } from '../../ui/hooks/use-loaded.ts';
import { useT } from '../../ui/language/locale.ts';

/** Where nothing can keep the sign-in, people should know before they wonder at the next start. */
export function NoKeyringNote() {
  const t = useT(basicMessages);
  const lasts = useLoaded('', velmora.authLasts);
  return lasts.value === false && <small className="muted">{t('login.noKeyring')}</small>;
}
