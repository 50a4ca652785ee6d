import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { useT } from '../../../common/language/locale.ts';
import { stepLabel } from '../../rules/progress/os-texts.ts';
import type { StoreStepKey } from '../../rules/progress/store-steps.ts';
import type { StoreStep } from '../../rules/steps.ts';
import { StepProgress } from './step-progress.tsx';

/** A system's way through its store. */
export function StoreSteps({ steps }: { steps: readonly StoreStep<StoreStepKey>[] }) {
  const t = useT(publishMessages);
  return <StepProgress steps={steps} label={(step) => stepLabel(step, t)} />;
}
