import type {
  ReleaseDraft,
  ReleaseWorkflow,
} from '../../../../shared/records/publishing/release-workflow.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { friendlyError, UserError } from '../../../ui/errors/friendly-error.ts';
import { currentT } from '../../../ui/language/locale.ts';
import { withTesters } from './edits.ts';
import type { WizardState } from './wizard-state.ts';

const mostTesters = 100;

/** Not a failure of saving: the draft waits until the person has finished it. */
class DraftInvalid extends UserError {
  override readonly name = 'DraftInvalid';
}

export const autosaveErrorText = (failure: unknown): string =>
  failure instanceof DraftInvalid ? '' : friendlyError(failure);

/** What would be sent now, and the workflow it builds on; throws when nothing can be. */
export function draftToSave({ workflow, draft, testerText }: WizardState): [ReleaseDraft, ReleaseWorkflow] {
  const t = currentT(releaseMessages);
  if (!workflow || !draft) throw new DraftInvalid(t('release.loading'));
  if (!workflow.marketSelectionSupported) throw new UserError(t('markets.cloudUpdateRequired'));
  const whole = withTesters({ draft, testerText });
  if (!whole.testers.every((email) => /^\S+@\S+\.\S+$/.test(email)))
    throw new DraftInvalid(t('release.invalidEmails'));
  if (whole.testers.length > mostTesters) throw new DraftInvalid(t('release.tooMany'));
  return [whole, workflow];
}
