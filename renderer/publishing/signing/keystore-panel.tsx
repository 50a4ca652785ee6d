import './signing.css';
import { useState } from 'react';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import type { AndroidSigning } from '../../../shared/records/product-code.ts';
import { velmora } from '../../ui/bridge.ts';
import { Button } from '../../ui/controls/button.tsx';
import { TextArea, TextField } from '../../ui/controls/field.tsx';
import { useAction } from '../../ui/hooks/use-action.ts';
import { Icon } from '../../ui/icons/icon.tsx';
import { useT } from '../../ui/language/locale.ts';
import { CopyLink } from '../../ui/links/outside-links.tsx';
import { Failure } from '../../ui/notices/failure.tsx';
import { SigningPlanNote } from './signing-plan-note.tsx';
import type { Keystore } from './use-keystore.ts';

/** Carries a signing plan out. */
export function KeystorePanel({ keystore, plan }: { keystore: Keystore; plan: AndroidSigning }) {
  const t = useT(publishMessages);
  const { summary, busy, error, done } = keystore;
  const pem = summary?.cert_pem;
  return (
    <div className="stack airy">
      <SigningPlanNote plan={plan} />
      {summary?.exists && (
        <p>
          {t('pubs.have', { alias: summary.key_alias || '-', sha: summary.cert_sha1?.slice(0, 23) ?? '' })}
        </p>
      )}
      {plan === 'keystore' && <KeystoreUpload keystore={keystore} />}
      {(plan === 'fresh' || plan === 'reset-upload-key') && !pem && (
        <div className="acts">
          <Button look="primary" busy={busy} onClick={keystore.generate}>
            {t('pubs.genKey')}
          </Button>
        </div>
      )}
      {plan === 'reset-upload-key' && pem && <PemBox pem={pem} />}
      {done && (
        <p className="all-well" role="status">
          <Icon name="tick" /> {t(done)}
        </p>
      )}
      <Failure error={error} />
    </div>
  );
}

const blank = { storePassword: '', alias: '', keyPassword: '' };
const fieldNames = ['storePassword', 'alias', 'keyPassword'] as const;

function KeystoreUpload({ keystore: { busy, upload } }: { keystore: Keystore }) {
  const t = useT(publishMessages);
  const [typed, setTyped] = useState(blank);
  const { storePassword, alias, keyPassword } = typed;
  async function send() {
    const form = {
      storePassword,
      keyAlias: alias.trim() || undefined,
      keyPassword: keyPassword || undefined,
    };
    if (await upload(form)) setTyped(blank);
  }
  return (
    <>
      <div className="keystore-fields">
        {fieldNames.map((name) => (
          <TextField
            key={name}
            type={name === 'alias' ? 'text' : 'password'}
            label={t(`pubs.${name}`)}
            autoComplete="off"
            spellCheck={false}
            disabled={busy}
            value={typed[name]}
            onChange={({ target }) => setTyped({ ...typed, [name]: target.value })}
          />
        ))}
      </div>
      <div className="acts">
        <Button
          look="primary"
          busy={busy}
          disabled={!storePassword}
          title={storePassword ? undefined : t('pubs.needPassword')}
          onClick={send}
        >
          {t('pubs.upload')}
        </Button>
      </div>
    </>
  );
}

function PemBox({ pem }: { pem: string }) {
  const t = useT(publishMessages);
  const save = useAction(() => velmora.publishSavePem(pem));
  return (
    <>
      <TextArea className="pem" aria-label="upload_certificate.pem" rows={4} readOnly value={pem} />
      <div className="acts">
        <Button look="primary" busy={save.busy} onClick={save.run}>
          {t('pubs.savePem')}
        </Button>
        <CopyLink text={pem} label={t('pubs.copyPem')} />
      </div>
      <Failure error={save.error} />
    </>
  );
}
