import { type ReactNode, useState } from 'react';
import {
  type HostingProvider,
  type PushBackendResult,
  providerNames,
} from '../../../../shared/records/publishing/push-key.ts';
import { pushKeyMessages } from '../../../messages/push-key/push-key-messages.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { Fold } from '../../../ui/controls/fold.tsx';
import { onFirstClick } from '../../../ui/controls/input/first-click.ts';
import { SpinnerLine } from '../../../ui/controls/tide.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import { useIsShown } from '../../pieces/use-is-shown.ts';
import type { PushPiece } from '../push-state.ts';
import { BackendTokenForm } from './backend-token-form.tsx';
import { type BackendFields, writeToBackend } from './write-to-backend.ts';

export function PushBackendSetup({ projectId, state, onState, manual }: PushPiece & { manual: ReactNode }) {
  const t = useT(pushKeyMessages);
  const isShown = useIsShown();
  const [last, setLast] = useState<PushBackendResult>();
  const [provider, setProvider] = useState<HostingProvider>();
  const { run, busy, error } = useAction(async (fields: BackendFields) => {
    setLast(undefined);
    const answer = await writeToBackend(projectId, fields, isShown);
    if (answer?.status === 'done') return onState(answer.state);
    setLast(answer);
    if (answer && 'provider' in answer && answer.provider) setProvider(answer.provider);
  });
  const backend = state.key?.backend;
  // A recorded backend is only written again when that is asked for, also after a question.
  const go = (fields: BackendFields = {}) => run({ ...fields, ...(backend && { force: true }) });

  if (busy)
    return (
      <div className="ipush-backend">
        <SpinnerLine>{t('bk.working')}</SpinnerLine>
      </div>
    );
  if (backend && !last && !error)
    return (
      <div className="ipush-backend acts" role="status">
        <span className="ipush-ok">
          ✓ {t('bk.done', { where: `${providerNames[backend.provider]} · ${backend.service}` })}
        </span>
        <LinkButton onClick={() => go()}>{t('bk.redo')}</LinkButton>
      </div>
    );
  const tokenForm = (
    <BackendTokenForm
      provider={provider}
      setProvider={setProvider}
      onGo={(provider, token) => go({ provider, token })}
    />
  );
  return (
    <div className="ipush-backend">
      {last?.status === 'needToken' ? (
        tokenForm
      ) : last?.status === 'choose' ? (
        <>
          <p>{t('bk.choose')}</p>
          <div className="acts">
            {last.options.map((choice) => (
              <Button
                key={`${choice.id} ${choice.environmentId}`}
                className="ipush-choice"
                onClick={onFirstClick(() => go({ provider: choice.provider, choice }))}
              >
                {choice.label}
              </Button>
            ))}
          </div>
        </>
      ) : (
        <>
          <p className="muted">{t('bk.intro')}</p>
          <div className="acts">
            <Button look="soft" onClick={() => go()}>
              {t('bk.btn')}
            </Button>
          </div>
        </>
      )}
      <Failure error={error || (last && 'error' in last && last.error) || ''} />
      {last?.status === 'failed' && last.provider && tokenForm}
      <Fold className="ipush-manual" summary={t('bk.manual')}>
        {manual}
      </Fold>
    </div>
  );
}
