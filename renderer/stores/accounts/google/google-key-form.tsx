import { useState } from 'react';
import type { StoreCredential } from '../../../../shared/records/publishing/store-account.ts';
import { cloudTexts } from '../../../../shared/text/cloud-texts.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useT } from '../../../ui/language/locale.ts';
import { outsideAddresses } from '../../../ui/links/outside-addresses.ts';
import { OutsideLink } from '../../../ui/links/outside-links.tsx';
import { Failure } from '../../../ui/notices/failure.tsx';
import { KeyFilePicker } from '../credential-controls.tsx';

const steps = ['store.googleStep1', 'store.googleStep2', 'store.googleStep3'] as const;

/** The page holds only the chosen file: the key is read at the moment it is sent. */
export function GoogleKeyForm({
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
