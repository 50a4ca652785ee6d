import { useEffect } from 'react';
import { useLatest } from '../../ui/hooks/use-latest.ts';
import { onWindowEvent, tellWindow, type WindowEvents } from '../../ui/hooks/window-events.ts';

/** A part of the product that has a row on its board. */
export type FocusRowKey = WindowEvents['tova:publish-focus-open']['key'];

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
