import { useEffect } from 'react';
import type { ReleaseDraft } from '../../../../../shared/records/publishing/release-workflow.ts';
import {
  inSaveQueue,
  loadReleaseDraft,
  updateReleaseDraft,
} from '../../../../release/draft/release-draft.ts';
import { useRenamedListener } from '../../../../rename/use-renamed-listener.ts';
import { velmora } from '../../../../ui/bridge.ts';
import { useFocusRefresh } from '../../../../ui/hooks/time/use-focus-refresh.ts';
import { useLoaded } from '../../../../ui/hooks/use-loaded.ts';

export interface LiveDraft {
  value?: ReleaseDraft;
  /** Why there is none. */
  error: string;
  reload(): void;
  update(change: (draft: ReleaseDraft) => ReleaseDraft): Promise<ReleaseDraft>;
}

/** The draft as it is saved. Edits lie apart from it, so it can be read again at any time. */
export function useReleaseDraft(projectId: string): LiveDraft {
  // in the queue, or a slow read could bring back what a save has just replaced
  const read = () => inSaveQueue(projectId, () => loadReleaseDraft(projectId));
  const { value, error, reload, replace } = useLoaded(projectId, read);
  useFocusRefresh(reload);
  useEffect(
    () =>
      velmora.onListingSaved(
        (save) => save.projectId === projectId && save.draft && replace(save.draft.draft),
      ),
    [projectId, replace],
  );
  useRenamedListener(projectId, reload);
  return {
    value,
    error: value ? '' : error,
    reload,
    async update(change) {
      const saved = await updateReleaseDraft(projectId, change);
      replace(saved);
      return saved;
    },
  };
}
