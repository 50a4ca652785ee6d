import { useCallback } from 'react';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { useStored } from '../../../ui/hooks/stored.ts';
import { useT } from '../../../ui/language/locale.ts';
import { useIosRelease } from '../ios-release-context.ts';
import { useReleaseDraft } from '../listing/state/use-release-draft.ts';
import { type ChecklistItem, checklistDone, checklistItems } from './rules/checklist.ts';
import { classifyRejection } from './rules/classify-rejection.ts';
import { notesCoverAll, parseRejectionAsks } from './rules/rejection-asks.ts';
import { rejectionFixRequest } from './rules/rejection-fix-request.ts';
import { asksForReviewNotes, asksForVideo, pastedRejection } from './rules/rejection-text.ts';
import { rejectionChecklistKey, tickItem, useTicks } from './state/checklist-ticks.ts';
import { fixRejection, useIsFixing } from './state/fix-rejection.ts';
import { useRejectionReader } from './state/use-rejection-reader.ts';

export type RejectionChecklist = ReturnType<typeof useRejectionChecklist>;

/** A rejection as a list of things to do, and how far they are done. */
export function useRejectionChecklist() {
  const t = useT(releaseMessages);
  const { projectId, appStore } = useIosRelease();
  const canRead = appStore.stage === 'rejected' && !appStore.sharedAccount && Boolean(appStore.ascAppId);
  const reader = useRejectionReader(canRead ? appStore.ascAppId : undefined, appStore.submittedAt);
  const [pasted, setPasted] = useStored(
    `tova:rejtext:${projectId}:${appStore.submittedAt ?? appStore.versionString}`,
  );
  const rejection = reader.answer.status === 'ok' ? reader.answer : pastedRejection(pasted ?? '');

  const kinds = classifyRejection(rejection, appStore.ascState);
  const asksVideo = asksForVideo(rejection);
  const asksNotes = asksForReviewNotes(rejection);
  const asks = parseRejectionAsks(rejection);
  const items = checklistItems(kinds, asksVideo, asksNotes);

  const savedNotes = useReleaseDraft(projectId).value?.content.reviewInstructions;

  // the same version can be rejected twice
  const key = rejectionChecklistKey(
    projectId,
    rejection?.at ?? appStore.submittedAt ?? appStore.versionString ?? 'current',
  );
  const ticked = useTicks(key);
  const done = checklistDone(
    items,
    notesCoverAll(savedNotes, asks) ? [...ticked, 'notes'] : ticked,
    appStore,
  );

  return {
    reader,
    /** Apple's message can be read; that of a hosted account can't. */
    canRead,
    /** What the person pasted of Apple's message. */
    pasted: pasted ?? '',
    setPasted,
    rejection,
    kinds,
    asksVideo,
    asksNotes,
    asks,
    savedNotes,
    items,
    done,
    left: items.filter((id) => !done[id]),
    tick: useCallback((id: ChecklistItem, on: boolean) => tickItem(key, id, on), [key]),
    fixing: useIsFixing(projectId),
    fix: () => fixRejection(projectId, key, rejectionFixRequest(rejection, kinds, t('iosr.fix.reqTitle'))),
  };
}
