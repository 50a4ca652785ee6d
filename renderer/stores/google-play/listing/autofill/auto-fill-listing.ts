import { releaseMessages } from '../../../../messages/release/release-messages.ts';
import { errorMessageText, friendlyError } from '../../../../ui/errors/friendly-error.ts';
import { describeReleaseError, releaseErrorKind } from '../../../../ui/errors/release-errors.ts';
import { currentT } from '../../../../ui/language/locale.ts';
import { patch } from '../../../../ui/store.ts';
import { ReleaseChoiceCancelled } from '../../../listing/choices/release-choice.ts';
import { listingViewOf } from '../listing-view.ts';
import type { ListingWizard } from '../listing-work.ts';
import type { AutoFillStep } from './auto-fill-step.ts';
import { fillSteps } from './fill-steps.ts';

function failureNote(failure: unknown): string {
  const t = currentT(releaseMessages);
  const raw = errorMessageText(failure);
  if (releaseErrorKind(raw)) return describeReleaseError(raw, t, { short: true }).text;
  return /SyntaxError|JSON/.test(raw) ? t('release.auto.errFormat') : friendlyError(failure);
}

/** Fills what is empty, step by step. A step that fails stops no other, and the last one saves. */
export async function autoFillListing(wizard: ListingWizard): Promise<void> {
  const { autoFilling, saving, imageJob } = wizard.store.get();
  if (autoFilling || saving || imageJob) return;
  const view = listingViewOf(wizard.project.id);
  const questions: string[] = [];
  wizard.set({ autoFilling: true, error: '', notice: '' });
  // what the model wrote is there to be read, so the form doesn't fold when it is complete
  view.set({ steps: [], questions: [], unfolded: true });
  try {
    for (const { key, needed, fill } of fillSteps(wizard, questions)) {
      const before = view.get().steps;
      let step: AutoFillStep = { key, status: 'skip', since: Date.now() };
      const report = (fields: Partial<AutoFillStep>) => {
        step = { ...step, ...fields };
        patch(view, { steps: [...before, step] });
      };
      report({ status: needed(wizard.store.get().draft ?? wizard.draft) ? 'doing' : 'skip' });
      if (step.status === 'skip') continue;
      await fill((note) => report({ note })).then(
        () => report({ status: 'done' }),
        (failure) =>
          report(
            failure instanceof ReleaseChoiceCancelled
              ? { status: 'todo', note: failure.message }
              : { status: 'fail', note: failureNote(failure) },
          ),
      );
    }
    patch(view, { questions: [...new Set(questions)] });
    await wizard.loadWorkflow();
  } finally {
    wizard.set({ autoFilling: false });
  }
}
