import './login-gate.css';
import type { AuthState } from '../../../shared/bridge/areas/account.ts';
import { basicMessages } from '../../messages/basic/basic-messages.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { Mascot } from '../../ui/boat/mascot.tsx';
import { Icon } from '../../ui/icons/icon.tsx';
import { LanguagePills } from '../../ui/language/language-pills.tsx';
import { useT } from '../../ui/language/locale.ts';
import { Notice } from '../../ui/notices/notice.tsx';
import { LoginForm } from './login-form.tsx';

export interface LoginGateProps {
  auth: AuthState;
  /** The last session ended by itself. */
  expired: boolean;
  /** The way is free: signed in, and nothing of it left to do. */
  onDone: () => void;
}

const reasons = [
  { icon: 'eye', text: 'login.gate.b1' },
  { icon: 'undo', text: 'login.gate.b2' },
  { icon: 'globe', text: 'login.gate.b3' },
] as const;

/** The page in front of the workspace while nobody is signed in. */
export function LoginGate({ auth, expired, onDone }: LoginGateProps) {
  const t = useT(basicMessages);
  const brand = useT(workspaceMessages);
  return (
    <div className="gate-page">
      <main className="gate">
        <div className="strip">
          <LanguagePills />
        </div>
        <div className="who">
          <Mascot size={56} />
          <div>
            <b>{brand('sidebar.brand')}</b>
            {brand('sidebar.brandSub')}
          </div>
        </div>
        <div className="greeting">
          <h2>{t('login.gate.cardTitle')}</h2>
          <p>{t('login.gate.cardSub')}</p>
          {expired && <Notice>{t('login.gate.expired')}</Notice>}
        </div>
        <div className="why">
          <h1>{t('login.gate.h1')}</h1>
          <p>{t('login.gate.sub')}</p>
          <ul>
            {reasons.map(({ icon, text }) => (
              <li key={text}>
                <Icon name={icon} />
                {t(text)}
              </li>
            ))}
          </ul>
          <small>{t('login.gate.foot')}</small>
        </div>
        <LoginForm auth={auth} onDone={onDone} />
      </main>
    </div>
  );
}
