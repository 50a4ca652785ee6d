import { useEffect, useState } from 'react';
import { addableTarget, storeRowOf } from '../../../release/progress/store-rows.ts';
import { useLatest } from '../../../ui/hooks/use-latest.ts';
import type { BuildRequest } from '../../requests/build-requests.ts';
import { useBuildRequestWatcher } from '../../requests/use-build-request-watcher.ts';
import type { BoardContext } from '../board-context.ts';

const flashMs = 1200;

/** Shows what the chat has asked for, and builds it. Answers whether the board lights up for it. */
export function useBoardJump(
  jump: BuildRequest | undefined,
  c: BoardContext | undefined,
  toTop: () => void,
): boolean {
  const [request, setRequest] = useState(jump);
  if (jump && jump.n !== request?.n) setRequest(jump);
  const [flashing, setFlashing] = useState(false);

  const show = useLatest(({ os, account }: BuildRequest) => {
    if (c && os) {
      c.setAdding(os === addableTarget(c.board.source));
      c.platform.set(os);
    }
    if (account) c?.setAcct(account);
    toTop();
  });
  const hasBoard = c !== undefined;
  useEffect(() => {
    if (!request || !hasBoard) return;
    show.current(request);
    setFlashing(true);
    const timer = setTimeout(() => setFlashing(false), flashMs);
    return () => clearTimeout(timer);
  }, [request, hasBoard, show]);

  const os = c?.platform.value ?? 'ios';
  const facts = {
    loggedIn: c?.props.loggedIn ?? true,
    ready: c?.disabled === false,
    os,
    // A board from the cache may show a build that has long ended.
    building:
      c?.b.fresh === true && (c.b.busyTarget === os || storeRowOf(c.board, os)?.status === 'building'),
  };
  useBuildRequestWatcher(request, facts, async (target) => c?.b.build(target));
  return flashing;
}
