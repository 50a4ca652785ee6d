import { useState } from 'react';
import type { StoreCredential } from '../../../../shared/records/publishing/store-account.ts';
import { cloudTexts } from '../../../../shared/text/cloud-texts.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { Check } from '../../../ui/controls/field.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useT } from '../../../ui/language/locale.ts';
import { outsideAddresses } from '../../../ui/links/outside-addresses.ts';
import { OutsideLink } from '../../../ui/links/outside-links.tsx';
import { Failure } from '../../../ui/notices/failure.tsx';
import { KeyFilePicker, ShareCheck, UnbindLink, useCredentialChange } from '../credential-controls.tsx';
import { ConsoleStatus, useConsoleStatus } from './play-local-status-line.tsx';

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

const steps = ['store.googleStep1', 'store.googleStep2', 'store.googleStep3'] as const;

/** The page holds only the chosen file: the key is read at the moment it is sent. */
function GoogleKeyForm({
  onSaved,
  onClose,
}: {
  onSaved(credentials: StoreCredential[]): void;
  onClose(): void;
}) {
  const t = useT(releaseMessages);
  const [file, setFile] = useState<File>();
  const save = useAction(async (key: File) => {
    onSaved(await velmora.storeCredSet('google', { service_account_json: await key.text() }));
    onClose();
  });
  return (
    <div className="cred-form stack">
      <ol className="numbered">
        {steps.map((step) => (
          <li key={step}>{t(step)}</li>
        ))}
      </ol>
      <p>
        <OutsideLink href={outsideAddresses.playConsole}>{t('store.openGoogleConsole')}</OutsideLink>
      </p>
      <KeyFilePicker
        label={t('store.googleJsonFile')}
        accept=".json,application/json"
        file={file}
        disabled={save.busy}
        onPick={setFile}
      />
      <Failure error={cloudTexts.googleKey.test(save.error) ? t('perr.googleKey') : save.error} />
      <div className="acts">
        <Button disabled={save.busy} onClick={onClose}>
          {t('common.cancel')}
        </Button>
        <Button look="primary" busy={save.busy} disabled={!file} onClick={() => file && save.run(file)}>
          {t(save.busy ? 'common.saving' : 'common.save')}
        </Button>
      </div>
      <p className="remark">{t('store.secretHint')}</p>
    </div>
  );
}

/** Signs the Play Console's browser in, once for all later work. */
function PlayConsoleLoginRow() {
  const t = useT(releaseMessages);
  const [id, setId] = useState('');
  const [status, forget] = useConsoleStatus('@login');
  const login = useAction(async () => setId((await velmora.playLogin().finally(forget)).developerId));
  return (
    <div className="play-login-row stack">
      <p className="muted">
        {id ? t('store.playLoginOk', { id }) : t('store.playLoginHint')}{' '}
        {!login.busy && (
          <LinkButton onClick={() => login.run()}>
            {t(id ? 'store.playLoginAgain' : 'store.playLogin')}
          </LinkButton>
        )}
      </p>
      {login.busy && <ConsoleStatus status={status} />}
      <Failure error={login.error} />
    </div>
  );
}
