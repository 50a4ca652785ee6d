import type { AuthState } from '../../../shared/bridge/areas/account.ts';
import { basicMessages } from '../../messages/basic/basic-messages.ts';
import { CloseButton } from '../../ui/controls/close-button.tsx';
import { LanguagePills } from '../../ui/language/language-pills.tsx';
import { useT } from '../../ui/language/locale.ts';
import { ModalFrame } from '../../ui/modal/modal.tsx';
import { LoginForm } from './login-form.tsx';

/** Signs in over the workspace, for whatever needs an account. */
export function LoginModal({ auth, onClose }: { auth: AuthState; onClose: () => void }) {
  const t = useT(basicMessages);
  return (
    <ModalFrame label={t('login.title')} onClose={onClose}>
      <LoginForm auth={auth} onDone={onClose} close={<CloseButton onClick={onClose} />} />
      <LanguagePills />
    </ModalFrame>
  );
}
