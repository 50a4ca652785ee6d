import type { StoreCredential } from '../../../shared/records/publishing/store-account.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { Button, LinkButton } from '../../ui/controls/button.tsx';
import { Check } from '../../ui/controls/field.tsx';
import { useFilePicker } from '../../ui/controls/input/use-file-picker.tsx';
import { useAction } from '../../ui/hooks/use-action.ts';
import { useT } from '../../ui/language/locale.ts';
import { confirm } from '../../ui/modal/confirm.tsx';

export type OnCredentials = (credentials: StoreCredential[]) => void;

/** Every change of an account answers the new list. */
export const useCredentialChange = (onChange: OnCredentials) =>
  useAction(async (ask: () => Promise<StoreCredential[]>) => onChange(await ask()));

interface ControlProps {
  credential: StoreCredential;
  disabled: boolean;
  change(ask: () => Promise<StoreCredential[]>): unknown;
}

export function ShareCheck({ credential, disabled, change }: ControlProps) {
  const t = useT(releaseMessages);
  if (!credential.can_share) return null;
  return (
    <span title={t('store.sharedToggleHint')}>
      <Check
        checked={credential.shared}
        disabled={disabled}
        onChange={() => change(() => velmora.storeCredShare(credential.platform, !credential.shared))}
      >
        {t('store.sharedToggle')}
      </Check>
    </span>
  );
}

export function UnbindLink({ credential, disabled, change }: ControlProps) {
  const t = useT(releaseMessages);
  const title = t('store.unbind');
  async function unbind() {
    if (await confirm({ title, ok: title, body: t('store.unbindConfirm'), danger: true }))
      change(() => velmora.storeCredDelete(credential.platform));
  }
  return (
    <LinkButton look="danger" disabled={disabled} onClick={unbind}>
      {title}
    </LinkButton>
  );
}

interface KeyFileProps {
  label: string;
  accept: string;
  file?: File;
  disabled: boolean;
  onPick(file: File): void;
}

/** Hands over the file unread: a key is read at the moment it is sent. Picking nothing keeps the last one. */
export function KeyFilePicker({ label, accept, file, disabled, onPick }: KeyFileProps) {
  const picker = useFilePicker(onPick, { accept });
  return (
    <div className="acts">
      <Button icon="upload" disabled={disabled} onClick={picker.open}>
        {label}
      </Button>
      <span className="muted">{file?.name}</span>
      {picker.input}
    </div>
  );
}
