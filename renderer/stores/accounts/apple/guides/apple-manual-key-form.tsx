import { type ReactNode, useState } from 'react';
import type { StoreCredential } from '../../../../../shared/records/publishing/store-account.ts';
import { releaseMessages } from '../../../../messages/release/release-messages.ts';
import { velmora } from '../../../../ui/bridge.ts';
import { Button } from '../../../../ui/controls/button.tsx';
import { TextField } from '../../../../ui/controls/field.tsx';
import { useAction } from '../../../../ui/hooks/use-action.ts';
import { useT } from '../../../../ui/language/locale.ts';
import { outsideAddresses } from '../../../../ui/links/outside-addresses.ts';
import { OutsideLink } from '../../../../ui/links/outside-links.tsx';
import { LineFold } from '../../../../ui/lists/line-fold.tsx';
import { Failure } from '../../../../ui/notices/failure.tsx';
import { KeyFilePicker, type OnCredentials } from '../../credential-controls.tsx';
import { ApiKeyMock, type ManualStep } from './api-key-mock.tsx';
import { GuideStep } from './guide-step.tsx';
import { credentialOf, isKeyComplete, type KeyField, type ManualKey } from './manual-key.ts';

interface KeyFormProps {
  /** The account whose key is replaced. */
  credential?: StoreCredential;
  onCredentials: OnCredentials;
  /** Closes the form, also after a save. */
  onCancel(): void;
}

/** These are pasted, often with a blank at their end. */
const trimmed: readonly KeyField[] = ['key_id', 'issuer_id', 'team_id', 'contact_email'];

/** Leads through making a key on Apple's site, and sends it once. */
export function AppleManualKeyForm({ credential, onCredentials, onCancel }: KeyFormProps) {
  const t = useT(releaseMessages);
  const [form, setForm] = useState<ManualKey>({});
  const complete = isKeyComplete(form, credential !== undefined);
  const save = useAction(async () => {
    if (!complete) return;
    onCredentials(await velmora.storeCredSet('apple', await credentialOf(form)));
    onCancel();
  });
  const input = (field: KeyField, label: string, placeholder = ' ') => (
    <TextField
      {...{ label, placeholder }}
      type={field === 'dist_p12_password' ? 'password' : 'text'}
      autoComplete="off"
      spellCheck={false}
      value={form[field] ?? ''}
      disabled={save.busy}
      onChange={({ target: { value } }) =>
        setForm({ ...form, [field]: trimmed.includes(field) ? value.trim() : value })
      }
    />
  );
  const file = (field: 'p8' | 'dist_p12', label: string, accept: string) => (
    <KeyFilePicker
      {...{ label, accept }}
      file={form[field]}
      disabled={save.busy}
      onPick={(picked) => setForm({ ...form, [field]: picked })}
    />
  );
  return (
    <div className="apple-manual stack airy">
      <p className="muted">{t('apple.manualIntro')}</p>
      <ol>
        <ManualKeyStep n={1} link={outsideAddresses.appleApiKeys} />
        <ManualKeyStep n={2} link={outsideAddresses.appleApiKeys} />
        <ManualKeyStep n={3}>{file('p8', t('store.p8File'), '.p8')}</ManualKeyStep>
        <ManualKeyStep n={4}>
          <div className="apple-fields">
            {input('key_id', 'Key ID', t('store.keyIdExample'))}
            {input('issuer_id', 'Issuer ID', 'UUID')}
          </div>
        </ManualKeyStep>
        <ManualKeyStep n={5} link={outsideAddresses.appleDeveloper}>
          <div className="apple-fields">{input('team_id', 'Team ID', t('store.teamIdExample'))}</div>
        </ManualKeyStep>
      </ol>
      <div className="stack">
        <b>{t('store.appleContact')}</b>
        <p className="muted">{t(credential ? 'store.appleContactKeep' : 'store.appleContactHint')}</p>
        <div className="apple-fields">
          {input('contact_first_name', t('store.contactFirst'))}
          {input('contact_last_name', t('store.contactLast'))}
          {input('contact_phone', t('store.contactPhone'), '+62 812 …')}
          {input('contact_email', t('store.contactEmail'))}
        </div>
      </div>
      <div className="lines">
        <LineFold label={t('store.appleP12Adv')}>
          <div className="inside stack">
            <p>{t('store.appleP12Hint')}</p>
            {file('dist_p12', t('store.p12File'), '.p12,application/x-pkcs12')}
            <div className="apple-fields">{input('dist_p12_password', t('store.appleP12Password'))}</div>
          </div>
        </LineFold>
      </div>
      <div className="stack">
        <Failure error={save.error} />
        <div className="acts">
          <Button disabled={save.busy} onClick={onCancel}>
            {t('common.cancel')}
          </Button>
          <Button look="primary" busy={save.busy} disabled={!complete} onClick={() => save.run()}>
            {t(save.busy ? 'store.appleSaving' : 'apple.save')}
          </Button>
        </div>
        <p className="remark">{t('store.secretHint')}</p>
      </div>
    </div>
  );
}

function ManualKeyStep({ n, link, children }: { n: ManualStep; link?: string; children?: ReactNode }) {
  const t = useT(releaseMessages);
  return (
    <GuideStep mark={n} title={t(`apple.m${n}.title`)}>
      <p>{t(`apple.m${n}.body`)}</p>
      <ApiKeyMock step={n} />
      {link && (
        <p>
          <OutsideLink href={link}>{t('apple.openPage')}</OutsideLink>
        </p>
      )}
      {children}
    </GuideStep>
  );
}
