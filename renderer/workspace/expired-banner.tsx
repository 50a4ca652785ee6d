import { workspaceMessages } from '../messages/workspace/workspace-messages.ts';
import { LinkButton } from '../ui/controls/button.tsx';
import { useT } from '../ui/language/locale.ts';
import { Banner } from '../ui/notices/notice.tsx';
import { useStore } from '../ui/store.ts';
import { openLogin } from './state/dialogs.ts';
import { session } from './state/session.ts';

/** For those who work with a model of their own, and so are not sent to the sign-in. */
export function ExpiredBanner() {
  const t = useT(workspaceMessages);
  if (!useStore(session, ({ expired }) => expired)) return null;
  return (
    <Banner live action={<LinkButton onClick={openLogin}>{t('auth.loginAgain')}</LinkButton>}>
      {t('auth.expiredNotice')}
    </Banner>
  );
}
