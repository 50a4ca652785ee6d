import { useCallback } from 'react';
import type { AppStoreState } from '../../../../shared/records/publishing/app-store-release.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { loadReleaseDraft } from '../../../release/draft/release-draft.ts';
import { useStored } from '../../../ui/hooks/stored.ts';
import { useLoaded } from '../../../ui/hooks/use-loaded.ts';
import { useT } from '../../../ui/language/locale.ts';
import { type ChecklistItem, checklistDone, checklistItems } from './rules/checklist.ts';
import { classifyRejection } from './rules/classify-rejection.ts';
import { notesCoverAll, parseRejectionAsks } from './rules/rejection-asks.ts';
import { rejectionFixRequest } from './rules/rejection-fix-request.ts';
import { asksForReviewNotes, asksForVideo, pastedRejection } from './rules/rejection-text.ts';
import { rejectionChecklistKey, tickItem, useTicks } from './state/checklist-ticks.ts';
import { fixRejection, useIsFixing } from './state/fix-rejection.ts';
import { useFixDone } from './state/use-fix-done.ts';
import { useRejectionReader } from './state/use-rejection-reader.ts';

export type RejectionChecklist = ReturnType<typeof useRejectionChecklist>;

/** A rejection as a list of things to do, and how far they are done. */
export function useRejectionChecklist(projectId: string, s: AppStoreState) {
  const t = useT(releaseMessages);
  const own = s.stage === 'rejected' && !s.sharedAccount && Boolean(s.ascAppId);
  const reason = useRejectionReader(own ? s.ascAppId : undefined, s.submittedAt);
  const [pasted, setReply] = useStored(`tova:rejtext:${projectId}:${s.submittedAt ?? s.versionString}`);
  const reply = pasted ?? '';
  const r = reason.st.status === 'ok' ? reason.st : pastedRejection(reply);

  const kinds = classifyRejection(r, s.ascState);
  const video = asksForVideo(r);
  const notes = asksForReviewNotes(r);
  const asks = parseRejectionAsks(r);
  const ids = checklistItems(kinds, video, notes);

  const saved = useLoaded(notes && projectId, async () =>
    notes ? ((await loadReleaseDraft(projectId)).content.reviewInstructions ?? '') : undefined,
  );
  useFixDone(projectId, saved.reload);

  // the same version can be rejected twice
  const key = rejectionChecklistKey(projectId, r?.at ?? s.submittedAt ?? s.versionString ?? 'current');
  const ticked = useTicks(key);
  const done = checklistDone(ids, notesCoverAll(saved.value, asks) ? [...ticked, 'notes'] : ticked, s);

  return {
    reason,
    own,
    /** What the person pasted of Apple's message. */
    reply,
    setReply,
    r,
    kinds,
    video,
    notes,
    asks,
    notesText: saved.value,
    ids,
    done,
    left: ids.filter((id) => !done[id]),
    tick: useCallback((id: ChecklistItem, on: boolean) => tickItem(key, id, on), [key]),
    sent: useIsFixing(projectId),
    fix: () => fixRejection(projectId, key, rejectionFixRequest(r, kinds, t('iosr.fix.reqTitle'))),
  };
}
