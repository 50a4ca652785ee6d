import { useEffect, useRef } from 'react';
import { useLatest } from '../../../../ui/hooks/use-latest.ts';

const readyWithinMs = 15_000;

/** Fills a section once for each new `trigger`; one that doesn't get ready in time lets the caller go on. */
export function useAutoFillTrigger(
  trigger: number,
  ready: boolean,
  fill: () => Promise<unknown>,
  onEnd: () => void,
): void {
  const handled = useRef(0);
  const latest = useLatest({ fill, onEnd });
  useEffect(() => {
    if (!trigger || trigger === handled.current) return;
    const end = () => latest.current.onEnd();
    if (ready) {
      handled.current = trigger;
      latest.current.fill().then(end, end);
      return;
    }
    const timer = setTimeout(() => {
      handled.current = trigger;
      end();
    }, readyWithinMs);
    return () => clearTimeout(timer);
  }, [trigger, ready, latest]);
}
