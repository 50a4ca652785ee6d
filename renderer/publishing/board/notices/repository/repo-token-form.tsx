import './repository.css';
import { useState } from 'react';
import { publishMessages } from '../../../../../shared/messages/publish/publish-messages.ts';
import { Button } from '../../../../ui/controls/button.tsx';
import { TextField } from '../../../../ui/controls/field.tsx';
import { useT } from '../../../../ui/language/locale.ts';

export interface RepoTokenFormProps {
  disabled: boolean;
  onToken(token: string): void;
}

export function RepoTokenForm({ disabled, onToken }: RepoTokenFormProps) {
  const t = useT(publishMessages);
  const [typed, setTyped] = useState('');
  const token = typed.trim();
  return (
    <form
      className="repo-token"
      onSubmit={(event) => {
        event.preventDefault();
        onToken(token);
      }}
    >
      <TextField
        type="password"
        autoComplete="off"
        label={t('pubb.tokenExpired')}
        placeholder={t('pubb.tokenPlaceholder')}
        disabled={disabled}
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
      />
      <Button
        type="submit"
        look="primary"
        disabled={disabled || !token}
        title={token ? undefined : t('pubw.needToken')}
      >
        {t('pubb.tokenRetry')}
      </Button>
    </form>
  );
}
