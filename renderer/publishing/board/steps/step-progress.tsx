import './step-progress.css';
import { Sign } from '../../pieces/sign.tsx';
import type { StoreStep } from '../../rules/steps.ts';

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
