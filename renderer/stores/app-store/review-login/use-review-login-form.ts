import { useState } from 'react';
import type { ReleaseDraft } from '../../../../shared/records/publishing/release-workflow.ts';
import { makeUnsavedEdits, useEdits } from '../../../release/draft/unsaved-edits.ts';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useReleaseDraft } from '../listing/state/use-release-draft.ts';
import {
  canSaveReviewLogin,
  type ReviewLoginForm,
  reviewLoginFormOf,
  withReviewLogin,
} from './review-login.ts';

const loginEdits = makeUnsavedEdits<ReviewLoginForm>({
  name: 'reviewLogin',
  texts: ['notes', 'beta', 'what'],
});

export function useReviewLoginForm(projectId: string, onSaved: (draft: ReleaseDraft) => unknown) {
  const base = useReleaseDraft(projectId);
  const { form, changes, dirty, set, forget } = useEdits(
    loginEdits,
    projectId,
    base.value && reviewLoginFormOf(base.value),
  );
  const [wasSaved, setWasSaved] = useState(false);
  const { run, busy, error } = useAction(async () => {
    const draft = await base.update((now) => withReviewLogin(now, { ...changes, need: form?.need }));
    forget();
    setWasSaved(true);
    await onSaved(draft);
    return true;
  });
  const ok = form !== undefined && canSaveReviewLogin(form);
  return { base, f: form, dirty, set, busy, err: error, saved: wasSaved && !dirty, ok, save: run };
}
