import './step-progress.css';
import type { StoreStep } from '../../../../shared/release/steps.ts';
import { Sign } from '../../../ui/signs/sign.tsx';

const signs = { done: 'passed', now: 'half', todo: 'empty', fail: 'failed' } as const;

interface StepProgressProps<Key extends string> {
  steps: readonly StoreStep<Key>[];
  label(step: StoreStep<Key>): string;
}

/** Steps on one line, which is thick as far as the work has come. */
export function StepProgress<Key extends string>({ steps, label }: StepProgressProps<Key>) {
  return (
    <ol className="step-progress">
      {steps.map((step) => (
        <li
          key={step.key}
          className={step.state}
          title={label(step)}
          aria-current={step.state === 'now' || step.state === 'fail' ? 'step' : undefined}
        >
          <Sign is={signs[step.state]} />
          <span>{label(step)}</span>
        </li>
      ))}
    </ol>
  );
}
