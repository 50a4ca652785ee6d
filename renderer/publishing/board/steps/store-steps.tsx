import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import type { StoreStep } from '../../../../shared/release/steps.ts';
import type { StoreStepKey } from '../../../../shared/release/store-steps.ts';
import { stepLabel } from '../../../release/progress/os-texts.ts';
import { useT } from '../../../ui/language/locale.ts';
import { StepProgress } from './step-progress.tsx';

/** A system's way through its store. */
export function StoreSteps({ steps }: { steps: readonly StoreStep<StoreStepKey>[] }) {
  const t = useT(publishMessages);
  return <StepProgress steps={steps} label={(step) => stepLabel(step, t)} />;
}
