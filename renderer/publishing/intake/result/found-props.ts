import type { StackCandidate } from '../../../../shared/records/product-code.ts';
import type { ImportWizardModel } from '../use-publish-wizard.ts';

/** For the steps after a project was recognised and chosen. */
export interface FoundProps {
  wizard: ImportWizardModel;
  candidate: StackCandidate;
}
