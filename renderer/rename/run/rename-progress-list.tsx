import { renameMessages } from '../../messages/rename/rename-messages.ts';
import { Button, LinkButton } from '../../ui/controls/button.tsx';
import { ErrorText } from '../../ui/errors/error-text.tsx';
import { listed } from '../../ui/labels/listed.ts';
import { useT } from '../../ui/language/locale.ts';
import { Sign } from '../../ui/signs/sign.tsx';
import {
  canSkipRenameStep,
  type RenameJob,
  type RenameStep,
  type RenameStepState,
  renameStepState,
  renameSteps,
} from '../job/rename-job.ts';
import { type RenameTranslate, renameFieldList } from '../rename-words.tsx';

interface RenameProgressListProps {
  job: RenameJob;
  busy: boolean;
  onRetry(step: RenameStep): void;
  onSkip(step: RenameStep): void;
}

const signs = { run: 'working', ok: 'passed', skip: 'empty', warn: 'due', fail: 'failed' } as const;

export function RenameProgressList({ job, busy, onRetry, onSkip }: RenameProgressListProps) {
  const t = useT(renameMessages);
  return (
    <ol className="rename-progress" aria-live="polite">
      {renameSteps(job).map((step) => {
        const state = renameStepState(job, step);
        return (
          <li key={step} className="rename-row" data-state={state?.s ?? 'wait'}>
            <Sign is={state ? signs[state.s] : 'empty'} />
            <b>{t(`rename.step.${step}`)}</b>
            <small>{state?.s === 'fail' ? <ErrorText text={state.err ?? ''} /> : statusOf(t, state)}</small>
            {(state?.s === 'fail' || state?.s === 'warn') && (
              <div className="acts">
                <Button size="small" disabled={busy} onClick={() => onRetry(step)}>
                  {t('rename.retry')}
                </Button>
                {canSkipRenameStep(step, job) && (
                  <LinkButton disabled={busy} onClick={() => onSkip(step)}>
                    {t('rename.skip')}
                  </LinkButton>
                )}
              </div>
            )}
          </li>
        );
      })}
    </ol>
  );
}

function statusOf(t: RenameTranslate, state?: RenameStepState): string {
  if (!state) return t('rename.st.wait');
  const { later, left, failed, tooLong } = state.r ?? {};
  return [
    t.built(`rename.st.${state.s === 'ok' && later ? 'later' : state.s}`),
    left?.length && t('rename.st.left', { list: listed(left) }),
    failed?.length && t('rename.st.part', { list: renameFieldList(t, failed) }),
    tooLong?.length && t('rename.you.long', { list: renameFieldList(t, tooLong) }),
  ]
    .filter(Boolean)
    .join(' · ');
}
