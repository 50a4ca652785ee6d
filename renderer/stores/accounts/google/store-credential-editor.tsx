import { useState } from 'react';
import type { StoreCredential } from '../../../../shared/records/publishing/store-account.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { Check } from '../../../ui/controls/field.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import { ShareCheck, UnbindLink, useCredentialChange } from '../credential-controls.tsx';
import { GoogleKeyForm } from './google-key-form.tsx';
import { PlayConsoleLoginRow } from './play-console-login-row.tsx';

interface EditorProps {
  credential?: StoreCredential;
  disabled: boolean;
  onChange(credentials: StoreCredential[]): void;
}

/** Connects the person's own Google Play account. A connected one is named by the line above it. */
export function StoreCredentialEditor({ credential, disabled, onChange }: EditorProps) {
  const t = useT(releaseMessages);
  const [editing, setEditing] = useState(false);
  const change = useCredentialChange(onChange);
  const locked = disabled || change.busy;
  const toggleForm = { disabled: locked, 'aria-expanded': editing, onClick: () => setEditing(!editing) };

  return (
    <div className="cred stack indented">
      {credential ? (
        <div className="acts">
          <ShareCheck credential={credential} disabled={locked} change={change.run} />
          <span title={t('store.linkConfirmHint')}>
            <Check
              checked={credential.link_confirm}
              disabled={locked}
              onChange={() =>
                change.run(() => velmora.storeCredLinkConfirm('google', !credential.link_confirm))
              }
            >
              {t('store.linkConfirmToggle')}
            </Check>
          </span>
          <LinkButton {...toggleForm}>{t('store.replace')}</LinkButton>
          <UnbindLink credential={credential} disabled={locked} change={change.run} />
        </div>
      ) : (
        <div className="acts">
          <b>{t('store.googleTitle')}</b>
          <Button size="small" {...toggleForm}>
            {t(editing ? 'store.collapse' : 'store.bind')}
          </Button>
        </div>
      )}
      <Failure error={change.error} />
      {editing && <GoogleKeyForm onSaved={onChange} onClose={() => setEditing(false)} />}
      {credential && !editing && <PlayConsoleLoginRow />}
    </div>
  );
}
