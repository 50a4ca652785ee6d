import { useState } from 'react';
import type { StoreCredential } from '../../../shared/records/publishing/store-account.ts';
import { velmora } from '../../common/bridge.ts';
import { Button, LinkButton } from '../../common/controls/button.tsx';
import { Check } from '../../common/controls/field.tsx';
import { useAction } from '../../common/hooks/use-action.ts';
import { useT } from '../../common/language/locale.ts';
import { confirm } from '../../common/modal/confirm.tsx';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { Failure } from '../../publishing/pieces/notices.tsx';
import { GoogleKeyForm } from './google-key-form.tsx';
import { PlayConsoleLoginRow } from './play-console-login-row.tsx';

interface EditorProps {
  cred?: StoreCredential;
  disabled: boolean;
  onChange(credentials: StoreCredential[]): void;
}

/** Connects the person's own Google Play account. A connected one is named by the line above it. */
export function StoreCredentialEditor({ cred, disabled, onChange }: EditorProps) {
  const t = useT(releaseMessages);
  const [editing, setEditing] = useState(false);
  const change = useAction(async (ask: () => Promise<StoreCredential[]>) => onChange(await ask()));
  const locked = disabled || change.busy;
  const toggleForm = { disabled: locked, 'aria-expanded': editing, onClick: () => setEditing(!editing) };

  async function unbind() {
    const title = t('store.unbind');
    if (await confirm({ title, ok: title, body: t('store.unbindConfirm'), danger: true }))
      await change.run(() => velmora.storeCredDelete('google'));
  }

  return (
    <div className="cred pub-stack indented">
      {cred ? (
        <div className="acts">
          {cred.can_share && (
            <span title={t('store.sharedToggleHint')}>
              <Check
                checked={cred.shared}
                disabled={locked}
                onChange={() => change.run(() => velmora.storeCredShare('google', !cred.shared))}
              >
                {t('store.sharedToggle')}
              </Check>
            </span>
          )}
          <span title={t('store.linkConfirmHint')}>
            <Check
              checked={cred.link_confirm}
              disabled={locked}
              onChange={() => change.run(() => velmora.storeCredLinkConfirm('google', !cred.link_confirm))}
            >
              {t('store.linkConfirmToggle')}
            </Check>
          </span>
          <LinkButton {...toggleForm}>{t('store.replace')}</LinkButton>
          <LinkButton look="danger" disabled={locked} onClick={unbind}>
            {t('store.unbind')}
          </LinkButton>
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
      {cred && !editing && <PlayConsoleLoginRow />}
    </div>
  );
}
