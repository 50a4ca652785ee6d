import type { AuthState } from '../../../shared/bridge/areas/account.ts';
import { CloseButton } from '../../common/controls/close-button.tsx';
import { useT } from '../../common/language/locale.ts';
import { ModalFrame } from '../../common/modal/modal.tsx';
import { basicMessages } from '../../messages/basic/basic-messages.ts';
import { LoginForm } from './login-form.tsx';

/** Signs in over the workspace, for whatever needs an account. */
export function LoginModal({ auth, onClose }: { auth: AuthState; onClose: () => void }) {
  const t = useT(basicMessages);
  return (
    <ModalFrame label={t('login.title')} onClose={onClose}>
      <LoginForm auth={auth} onDone={onClose} close={<CloseButton onClick={onClose} />} />
    </ModalFrame>
  );
}
