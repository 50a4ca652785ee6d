import '../accounts.css';
import './apple-account.css';
import { type ReactNode, useState } from 'react';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import type { StoreCredential } from '../../../../shared/records/publishing/store-account.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { storeAccountChoice } from '../../../release/progress/store-account.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import { Says } from '../../../ui/signs/sign.tsx';
import { type OnCredentials, ShareCheck, UnbindLink, useCredentialChange } from '../credential-controls.tsx';
import type { AppleAccounts } from './apple-account-bar.tsx';
import { AppleLockProblem } from './apple-lock-problem.tsx';
import { AscAppIdField } from './asc-app-id-field.tsx';
import { AppleBindControl, BoundMark } from './bind/apple-bind-control.tsx';
import { isAppleBindRunning } from './bind/bind-rules.ts';
import { useAppleBind } from './bind/use-apple-bind.ts';
import { AppleEnrolGuide } from './guides/apple-enrol-guide.tsx';
import { AppleManualKeyForm } from './guides/apple-manual-key-form.tsx';
import { StoreAccessRequest } from './store-access-request.tsx';

interface SectionProps extends AppleAccounts {
  project: ProjectRecord;
  /** The panel is at work. */
  running: boolean;
  onAndroid(): void;
}

/** Every way to an Apple account: connecting one's own, applying for one, or asking for the hosted one. */
export function AppleAccountSection({
  project,
  own,
  hosted,
  lock,
  onCredentials,
  running,
  onAndroid,
}: SectionProps) {
  const t = useT(releaseMessages);
  const { bind, refresh, markOld } = useAppleBind(own !== undefined, onCredentials);
  const binding = isAppleBindRunning(bind);
  const [manual, setManual] = useState(false);
  // The agent can start a bind too, and its question must not lie behind the form.
  if (manual && binding) setManual(false);
  const used = storeAccountChoice(own, hosted, lock);
  const sharedHint = lock?.locked ? 'store.appleSharedLocked' : 'store.appleSharedHint';
  const hint = used === 'own' ? 'store.appleOwnHint' : used ? sharedHint : 'store.appleNoneHint';
  const control = manual ? (
    <AppleManualKeyForm
      credential={own}
      onCredentials={(credentials) => {
        markOld();
        onCredentials(credentials);
      }}
      onCancel={() => setManual(false)}
    />
  ) : (
    <AppleBindControl
      bind={bind}
      rebind={own !== undefined}
      disabled={running}
      onManual={() => setManual(true)}
    />
  );
  const onAllowed = () => refresh.run();

  return (
    <div className="apple-account stack airy">
      <div className="stack">
        <h3>{t('store.appleSection')}</h3>
        <AppleLockProblem lock={lock} onAllowed={onAllowed} />
        {!(lock?.locked && !lock.usable) && <p className="muted">{t(hint)}</p>}
        {used === 'shared' && hosted && <p className="remark">{hosted.label}</p>}
        {bind.step === 'done' && storeAccountChoice(own, hosted) === 'own' && <BoundMark />}
        <Failure error={refresh.error}>
          <LinkButton onClick={() => refresh.run()}>{t('apple.retry')}</LinkButton>
        </Failure>
      </div>
      {own ? (
        <>
          <AppleCredentialRow
            credential={own}
            onCredentials={onCredentials}
            disabled={running || binding}
            onManual={() => setManual(!manual)}
          >
            {control}
          </AppleCredentialRow>
          <AscAppIdField key={project.id} project={project} disabled={running} />
        </>
      ) : bind.step !== 'idle' && bind.step !== 'canceled' ? (
        control
      ) : (
        <>
          {!hosted && !(lock?.locked && lock.reason === 'removed_from_shared') && (
            <StoreAccessRequest onAllowed={onAllowed} />
          )}
          <AppleEnrolGuide hasHosted={hosted !== undefined} onAndroid={onAndroid}>
            {control}
          </AppleEnrolGuide>
        </>
      )}
    </div>
  );
}

interface RowProps {
  credential: StoreCredential;
  onCredentials: OnCredentials;
  disabled: boolean;
  onManual(): void;
  children: ReactNode;
}

function AppleCredentialRow({ credential, onCredentials, disabled, onManual, children }: RowProps) {
  const t = useT(releaseMessages);
  const change = useCredentialChange(onCredentials);
  const control = { credential, disabled: disabled || change.busy, change: change.run };
  return (
    <div className="cred stack">
      <Says sign="passed" title={t('apple.bound', { label: credential.label })} />
      <div className="apple-under stack airy">
        <div className="acts">
          <ShareCheck {...control} />
          <LinkButton disabled={control.disabled} onClick={onManual}>
            {t('apple.manualReplace')}
          </LinkButton>
          <UnbindLink {...control} />
        </div>
        <Failure error={change.error} />
        {children}
      </div>
    </div>
  );
}
