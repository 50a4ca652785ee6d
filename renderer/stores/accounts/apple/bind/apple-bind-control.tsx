import { useState } from 'react';
import type {
  AppleBindQuestion,
  AppleBindState,
} from '../../../../../shared/bridge/areas/release/app-store.ts';
import { stepsAt } from '../../../../../shared/release/steps.ts';
import { releaseMessages } from '../../../../messages/release/release-messages.ts';
import { velmora } from '../../../../ui/bridge.ts';
import { Button, LinkButton } from '../../../../ui/controls/button.tsx';
import { TextField } from '../../../../ui/controls/field.tsx';
import { useAction } from '../../../../ui/hooks/use-action.ts';
import { useT } from '../../../../ui/language/locale.ts';
import { outsideAddresses } from '../../../../ui/links/outside-addresses.ts';
import { OutsideLink } from '../../../../ui/links/outside-links.tsx';
import { Steps } from '../../../../ui/lists/steps.tsx';
import { Failure } from '../../../../ui/notices/failure.tsx';
import { Says } from '../../../../ui/signs/sign.tsx';
import {
  appleBindStepIndex,
  appleBindSteps,
  bindAnswerOf,
  bindFailureKey,
  isAppleBindRunning,
} from './bind-rules.ts';

interface BindControlProps {
  bind: AppleBindState;
  onManual(): void;
  /** An account is connected already. */
  rebind?: boolean;
  disabled?: boolean;
}

/** The button that connects an Apple account, and all that follows from it. */
export function AppleBindControl({ bind, onManual, rebind = false, disabled = false }: BindControlProps) {
  const t = useT(releaseMessages);
  const start = useAction(() => velmora.appleBindStart());
  if (isAppleBindRunning(bind)) return <AppleBindProgress bind={bind} />;
  if (bind.step === 'done' && !rebind) return <BoundMark />;
  return (
    <div className="stack">
      {bind.step === 'failed' ? (
        <AppleBindFailed bind={bind} onRetry={() => start.run()} onManual={onManual} />
      ) : (
        <div className="acts">
          <Button look={rebind ? 'plain' : 'primary'} disabled={disabled} onClick={() => start.run()}>
            {t(rebind ? 'apple.rebind' : 'apple.oneClick')}
          </Button>
          {!rebind && <LinkButton onClick={onManual}>{t('apple.manual')}</LinkButton>}
        </div>
      )}
      {!rebind && bind.step !== 'failed' && <p className="remark">{t('apple.oneClickHint')}</p>}
      {bind.step === 'canceled' && (
        <p className="muted" role="status">
          {t('apple.canceled')}
        </p>
      )}
      <Failure error={start.error} />
    </div>
  );
}

export function BoundMark() {
  const t = useT(releaseMessages);
  return (
    <div role="status">
      <Says sign="passed" title={t('apple.done')} />
    </div>
  );
}

function AppleBindProgress({ bind }: { bind: AppleBindState }) {
  const t = useT(releaseMessages);
  const cancel = useAction(() => velmora.appleBindCancel());
  const steps = stepsAt(appleBindSteps, appleBindStepIndex(bind.step));
  return (
    <div className="stack">
      <div role="status">
        <Steps
          steps={steps.map(({ key, state }) => ({
            label: t(`apple.step.${key}`),
            state,
            still: key === 'ask',
          }))}
        />
      </div>
      {bind.step === 'binding' && <p className="remark">{t('apple.bindingWait')}</p>}
      {bind.step === 'ask' && <AppleBindAskForm ask={bind.ask} />}
      <div className="acts">
        <LinkButton look="quiet" onClick={() => cancel.run()}>
          {t('apple.cancel')}
        </LinkButton>
      </div>
      <Failure error={cancel.error} />
    </div>
  );
}

interface FailedProps {
  bind: Extract<AppleBindState, { step: 'failed' }>;
  onRetry(): void;
  onManual(): void;
}

function AppleBindFailed({ bind: { code, error }, onRetry, onManual }: FailedProps) {
  const t = useT(releaseMessages);
  return (
    <div role="alert">
      <Says sign="failed" title={t(bindFailureKey(code), { why: error })}>
        <Button look="primary" onClick={onRetry}>
          {t('apple.retry')}
        </Button>
        <Button onClick={onManual}>{t('apple.manual')}</Button>
        {code === 'cert_limit' && (
          <OutsideLink href={outsideAddresses.appleCertificates}>{t('apple.openCerts')}</OutsideLink>
        )}
        {code === 'key_limit' && (
          <OutsideLink href={outsideAddresses.appleApiKeys}>{t('apple.openKeys')}</OutsideLink>
        )}
      </Says>
    </div>
  );
}

/** What Apple's pages didn't tell. */
function AppleBindAskForm({ ask }: { ask: AppleBindQuestion }) {
  const t = useT(releaseMessages);
  const [phone, setPhone] = useState('');
  const [teamId, setTeamId] = useState('');
  const answer = bindAnswerOf(ask, { phone, teamId });
  const send = useAction(async () => answer && velmora.appleBindAnswer(answer));
  return (
    <form
      className="apple-ask stack"
      onSubmit={(event) => {
        event.preventDefault();
        send.run();
      }}
    >
      {ask.phone && (
        <>
          <p>{t('apple.askIntro')}</p>
          <p className="muted">{t('apple.askContact', { name: ask.name, email: ask.email })}</p>
          <TextField
            autoFocus
            type="tel"
            label={t('apple.askPhone')}
            placeholder="+62 812 3456 7890"
            value={phone}
            onChange={({ target }) => setPhone(target.value)}
          />
        </>
      )}
      {ask.teamId && (
        <>
          <p>{t('apple.askTeamIntro')}</p>
          <p>
            <OutsideLink href={outsideAddresses.appleMembership}>{t('apple.openMembership')}</OutsideLink>
          </p>
          <TextField
            autoFocus={!ask.phone}
            spellCheck={false}
            label={t('apple.askTeam')}
            placeholder="A1B2C3D4E5"
            value={teamId}
            onChange={({ target }) => setTeamId(target.value.trim())}
          />
        </>
      )}
      <div className="acts">
        <Button type="submit" look="primary" busy={send.busy} disabled={!answer}>
          {t('apple.continue')}
        </Button>
      </div>
      <Failure error={send.error} />
    </form>
  );
}
