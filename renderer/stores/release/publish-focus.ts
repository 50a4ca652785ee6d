import { useEffect } from 'react';
import { useLatest } from '../../common/hooks/use-latest.ts';
import { onWindowEvent, tellWindow } from '../../common/hooks/window-events.ts';
import type { FocusRowKey } from '../../publishing/rules/focus/focus-card-spec.ts';

/** Asks the project's board to open one of its rows. */
export const openPublishFocus = (projectId: string, key: FocusRowKey): void =>
  tellWindow('tova:publish-focus-open', { projectId, key });

export function usePublishFocusOpen(projectId: string, open: (key: FocusRowKey) => void): void {
  const latest = useLatest(open);
  useEffect(
    () =>
      onWindowEvent(
        'tova:publish-focus-open',
        (wish) => wish.projectId === projectId && latest.current(wish.key),
      ),
    [projectId, latest],
  );
}
