import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { stepLabel } from '../../../release/progress/os-texts.ts';
import type { StoreStep } from '../../../release/progress/steps.ts';
import type { StoreStepKey } from '../../../release/progress/store-steps.ts';
import { useT } from '../../../ui/language/locale.ts';
import { StepProgress } from './step-progress.tsx';

/** A system's way through its store. */
export function StoreSteps({ steps }: { steps: readonly StoreStep<StoreStepKey>[] }) {
  const t = useT(publishMessages);
  return <StepProgress steps={steps} label={(step) => stepLabel(step, t)} />;
}
