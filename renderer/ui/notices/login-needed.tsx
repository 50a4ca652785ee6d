import './login-needed.css';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { Button } from '../controls/button.tsx';
import { useT } from '../language/locale.ts';

export function LoginNeeded({ text, onLogin }: { text: string; onLogin: () => void }) {
  const t = useT(releaseMessages);
  return (
    <div className="login-needed">
      <p className="muted">{text}</p>
      <Button look="primary" onClick={onLogin}>
        {t('login.title')}
      </Button>
    </div>
  );
}
