import { useEffect } from 'react';
import type { CheckItem, CheckResult, FixRequest } from '../../../shared/records/publishing/publish-board.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { useLatest } from '../../ui/hooks/use-latest.ts';
import { onWindowEvent, tellWindow, type WindowEvents } from '../../ui/hooks/window-events.ts';
import { currentT } from '../../ui/language/locale.ts';
import { makeStore, patch, useStore } from '../../ui/store.ts';

/** What a store's screen can ask of the publish board. */
export type BoardAct = WindowEvents['tova:publish-board-act']['act'];

export const sendBoardAct = (projectId: string, act: BoardAct): void =>
  tellWindow('tova:publish-board-act', { projectId, act });

const listening = makeStore<Readonly<Record<string, boolean>>>({});

/** Without a board nobody would do what is asked. */
export const hasBoardOpen = (projectId: string): boolean => Boolean(listening.get()[projectId]);

export const useBoardOpen = (projectId: string): boolean =>
  useStore(listening, () => hasBoardOpen(projectId));

export function useBoardActListener(projectId: string, heard: (act: BoardAct) => void): void {
  const latest = useLatest(heard);
  useEffect(() => {
    patch(listening, { [projectId]: true });
    const stop = onWindowEvent(
      'tova:publish-board-act',
      (asked) => asked.projectId === projectId && latest.current(asked.act),
    );
    return () => {
      patch(listening, { [projectId]: false });
      stop();
    };
  }, [projectId, latest]);
}

/** For a website that the cloud couldn't build. */
export const mendWebsiteOnBoard = (projectId: string, error: string): void =>
  sendBoardAct(projectId, {
    kind: 'fix',
    req: { id: 'web', title: currentT(releaseMessages)('publish.failed'), detail: error },
  });

export const fixRequestOf = ({ id, title, detail, fix }: CheckItem, howTo = fix?.howTo): FixRequest => ({
  id,
  title,
  detail,
  howTo,
  files: fix?.files ?? [],
});

/** Nothing unless the check has failed and the agent can put it right. */
export function checkFixRequest(check: CheckResult | null | undefined, id?: string): FixRequest | undefined {
  const item = check?.items.find((one) => one.id === id && one.status === 'fail');
  return item?.fix?.aiFixable ? fixRequestOf(item) : undefined;
}
