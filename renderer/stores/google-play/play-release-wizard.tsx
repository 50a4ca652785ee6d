import '../../publishing/pieces/lines.css';
import './release.css';
import { useWizardState } from './state/use-wizard-state.ts';
import type { WizardProps } from './state/wizard-state.ts';
import { stepViews } from './step-table.ts';
import { WizardContext } from './wizard-context.ts';

/** Leads an app through Google Play, from its first listing to the full release. */
export function PlayReleaseWizard(props: WizardProps) {
  const { wizard } = useWizardState(props);
  if (!wizard) return null;
  const { Body } = stepViews[wizard.step];
  return (
    <WizardContext value={wizard}>
      <section className="release release-wizard">{Body && <Body />}</section>
    </WizardContext>
  );
}
