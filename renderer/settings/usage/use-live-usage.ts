import { useEffect, useState } from 'react';
import type { UsageDetail, UsageTotals } from '../../../shared/bridge/areas/cloud.ts';
import type { SessionEvent } from '../../../shared/records/session-event.ts';
import { velmora } from '../../ui/bridge.ts';
import { addUsage, zeroUsage } from './usage-figures.ts';

const gulpMs = 1800;

export interface LiveUsage {
  runningTurns: readonly string[];
  /** The model call that was just counted. */
  gulp?: { tokens: number; at: number };
  /** What was used since the figures were fetched. */
  extra: UsageTotals;
}

export const noLiveUsage: LiveUsage = { runningTurns: [], extra: zeroUsage };

export function reduceLiveUsage(live: LiveUsage, event: SessionEvent['event'], at: number): LiveUsage {
  if (event.type === 'turn_start') return { ...live, runningTurns: [...live.runningTurns, event.turnId] };
  if (event.type === 'turn_end')
    return { ...live, runningTurns: live.runningTurns.filter((id) => id !== event.turnId) };
  if (event.type !== 'usage') return live;
  const { inputTokens: input, outputTokens: output, cachedInputTokens: cached } = event;
  const tokens = input + output;
  if (tokens <= 0) return live;
  const extra = addUsage(live.extra, { input, output, cached, tokens, calls: 1 });
  return { ...live, gulp: { tokens, at }, extra };
}

const counted = new Set(['turn_start', 'turn_end', 'usage']);

/** What the turns of all products add to `data`, without asking the cloud. */
export function useLiveUsage(data: UsageDetail | undefined) {
  const [live, setLive] = useState(noLiveUsage);
  const [addsTo, setAddsTo] = useState(data);
  if (addsTo !== data) {
    setAddsTo(data);
    setLive((now) => ({ ...now, extra: zeroUsage }));
  }
  useEffect(
    () =>
      velmora.onSessionEvent(({ event }) => {
        if (counted.has(event.type)) setLive((now) => reduceLiveUsage(now, event, Date.now()));
      }),
    [],
  );
  const { runningTurns, gulp, extra } = live;
  useEffect(() => {
    if (!gulp) return;
    const timer = setTimeout(() => setLive((now) => ({ ...now, gulp: undefined })), gulpMs);
    return () => clearTimeout(timer);
  }, [gulp]);
  return { working: runningTurns.length > 0, gulp, extra };
}
