import { createContext, useContext } from 'react';
import type { Standing } from './rules/standing.ts';
import type { AutosavedDraft } from './state/autosaved-draft.ts';
import type { makeWizardActions } from './state/wizard-actions.ts';
import type { WizardProps } from './state/wizard-state.ts';

/**
 * All that a step needs. Its values are those of this drawing: work that waits in between reads the newest
 * from `store`, where an edit shows at once.
 */
export type Wizard = WizardProps &
  Standing &
  AutosavedDraft &
  ReturnType<typeof makeWizardActions> & {
    /** The App Store knows the app, so its name is changed there. */
    hasAscApp: boolean;
  };

export const WizardContext = createContext<Wizard | undefined>(undefined);

export function useWizard(): Wizard {
  const wizard = useContext(WizardContext);
  if (!wizard) throw new Error('A step is drawn outside the release wizard');
  return wizard;
}
