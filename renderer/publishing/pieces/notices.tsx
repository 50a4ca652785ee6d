import './publishing.css';
import type { ReactNode } from 'react';
import { Button } from '../../common/controls/button.tsx';
import { ErrorText } from '../../common/errors/error-text.tsx';
import { Icon } from '../../common/icons/icon.tsx';
import { useT } from '../../common/language/locale.ts';
import { Notice } from '../../common/notices/notice.tsx';
import { releaseMessages } from '../../messages/release/release-messages.ts';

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

/** The agent's last turn ended in an error. */
export function UnverifiedNotice({ kind = 'publish' }: { kind?: 'publish' | 'build' }) {
  const t = useT(releaseMessages);
  return (
    <Notice tone="attention" icon="alert" live>
      {t(`${kind}.unverified`)}
    </Notice>
  );
}

/** A red mark and what happened; nothing while all is well. */
export function Failure({ error, children }: { error: string; children?: ReactNode }) {
  if (!error) return null;
  return (
    <div className="failure" role="alert">
      <Icon name="x" />
      <div>
        <ErrorText text={error} />
      </div>
      {children}
    </div>
  );
}
