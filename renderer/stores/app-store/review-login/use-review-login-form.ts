import { useState } from 'react';
import type { ReleaseDraft } from '../../../../shared/records/publishing/release-workflow.ts';
import { makeFormEdits, useFormEdits } from '../../../release/draft/form-edits.ts';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useReleaseDraft } from '../listing/state/use-release-draft.ts';
import {
  canSaveReviewLogin,
  type ReviewLoginForm,
  reviewLoginFormOf,
  withReviewLogin,
} from './review-login.ts';

const loginEdits = makeFormEdits<ReviewLoginForm>({
  name: 'reviewLogin',
  texts: ['notes', 'beta', 'what'],
});

export function useReviewLoginForm(projectId: string, onSaved: (draft: ReleaseDraft) => unknown) {
  const draft = useReleaseDraft(projectId);
  const { form, changes, dirty, set, forget } = useFormEdits(
    loginEdits,
    projectId,
    draft.value && reviewLoginFormOf(draft.value),
  );
  const [wasSaved, setWasSaved] = useState(false);
  const { run, busy, error } = useAction(async () => {
    const written = await draft.update((now) => withReviewLogin(now, { ...changes, need: form?.need }));
    forget();
    setWasSaved(true);
    await onSaved(written);
    return true;
  });
  const complete = form !== undefined && canSaveReviewLogin(form);
  return { draft, form, dirty, set, busy, error, saved: wasSaved && !dirty, complete, save: run };
}
