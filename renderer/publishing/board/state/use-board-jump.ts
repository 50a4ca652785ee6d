import { useEffect, useState } from 'react';
import { storeRowOf } from '../../../../shared/release/store-rows.ts';
import { useLatest } from '../../../ui/hooks/use-latest.ts';
import type { BuildRequest } from '../../builds/requests/build-requests.ts';
import { useBuildRequestWatcher } from '../../builds/requests/use-build-request-watcher.ts';
import type { ShownBoard } from '../board-context.ts';

const flashMs = 1200;

/** Shows what the chat has asked for, and builds it. Answers whether the board lights up for it. */
export function useBoardJump(
  jump: BuildRequest | undefined,
  shown: ShownBoard | undefined,
  toTop: () => void,
): boolean {
  const [request, setRequest] = useState(jump);
  if (jump && jump.n !== request?.n) setRequest(jump);
  const [flashing, setFlashing] = useState(false);

  const show = useLatest(({ os, account }: BuildRequest) => {
    if (os) shown?.showSystem(os);
    if (account) shown?.setAccountSetup(account);
    toTop();
  });
  const hasBoard = shown !== undefined;
  useEffect(() => {
    if (!request || !hasBoard) return;
    show.current(request);
    setFlashing(true);
    const timer = setTimeout(() => setFlashing(false), flashMs);
    return () => clearTimeout(timer);
  }, [request, hasBoard, show]);

  const os = shown?.os ?? 'ios';
  const facts = {
    loggedIn: shown?.loggedIn ?? true,
    ready: shown?.canAct === true,
    os,
    // A board from the cache may show a build that has long ended.
    building:
      shown?.state.fresh === true &&
      (shown.state.busyTarget === os || storeRowOf(shown.board, os)?.status === 'building'),
  };
  useBuildRequestWatcher(request, facts, async (target) => shown?.actions.build(target));
  return flashing;
}
