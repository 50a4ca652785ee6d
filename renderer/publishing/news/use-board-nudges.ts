import { useEffect, useRef, useState } from 'react';
import { velmora } from '../../ui/bridge.ts';
import { usePolling } from '../../ui/hooks/time/use-polling.ts';
import { readBoard } from '../board/state/read-board.ts';
import { type BoardSnapshot, boardSnapshot, type Nudge, nudgeFor } from './nudges.ts';

interface Watch {
  projectId: string;
  seen?: BoardSnapshot;
}

/** A look that fails is left out: against it, the next one would make old builds seem new. */
async function lookAgain(watch: Watch): Promise<Nudge | undefined> {
  const { projectId } = watch;
  const read = await Promise.all([readBoard(projectId), velmora.submitList(projectId)]).catch(
    () => undefined,
  );
  if (!read || read[0].buildsUnavailable) return undefined;
  const before = watch.seen;
  watch.seen = boardSnapshot(...read);
  return nudgeFor(before, watch.seen);
}

/** Tells of builds and submissions that end while the board is out of sight. */
export function useBoardNudges(projectId: string | undefined, enabled: boolean) {
  const watched = enabled ? projectId : undefined;
  const [nudge, setNudge] = useState<Nudge>();
  const watch = useRef<Watch>(undefined);
  useEffect(() => {
    setNudge(undefined);
    if (!watched) return;
    watch.current = { projectId: watched };
    lookAgain(watch.current);
    return () => {
      watch.current = undefined;
    };
  }, [watched]);

  async function look(): Promise<void> {
    const mine = watch.current;
    const news = mine && (await lookAgain(mine));
    if (news && watch.current === mine) setNudge(news);
  }
  usePolling(look, 60_000, Boolean(watched));
  return { nudge: watched ? nudge : undefined };
}
