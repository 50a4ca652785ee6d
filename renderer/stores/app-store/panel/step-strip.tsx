import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Sign } from '../../../ui/signs/sign.tsx';
import type { ReleaseStepKey, ReleaseStepState } from '../rules/steps.ts';

const looks = { done: 'done', now: 'at', fail: 'fail', todo: undefined } as const;
const signs = { done: 'passed', now: 'half', fail: 'failed', todo: 'empty' } as const;

interface StepStripProps {
  steps: readonly ReleaseStepState[];
  shown: ReleaseStepKey;
  /** The listing lacks nothing, though it is still the step that is due. */
  listingReady: boolean;
  onShow(step: ReleaseStepKey): void;
}

export function StepStrip({ steps, shown, listingReady, onShow }: StepStripProps) {
  const t = useT(releaseMessages);
  return (
    <nav className="way" aria-label={t('iosr.head')}>
      {steps.map(({ key, state }) => {
        const told = key === 'listing' && listingReady ? 'done' : state;
        return (
          <button
            key={key}
            type="button"
            className={looks[told]}
            aria-current={key === shown ? 'step' : undefined}
            aria-label={t(`iosr.step.${key}`)}
            title={t(`iosr.step.${key}`)}
            onClick={() => onShow(key)}
          >
            <Sign is={signs[told]} />
            <span>{t(`iosr.step.${key}`)}</span>
          </button>
        );
      })}
    </nav>
  );
}
