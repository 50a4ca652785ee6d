import { useEffect, useState } from 'react';
import { useLatest } from '../../ui/hooks/use-latest.ts';
import { prefersReducedMotion } from '../../ui/theme/reduced-motion.ts';

/** A number that runs to its new value, and slows down as it arrives. */
export function useAnimatedNumber(target: number, durationMs = 700): number {
  const [shown, setShown] = useState(target);
  const latest = useLatest(shown);
  useEffect(() => {
    const from = latest.current;
    if (from === target || prefersReducedMotion()) return setShown(target);
    const start = performance.now();
    let frame = requestAnimationFrame(function step() {
      const part = Math.min(1, (performance.now() - start) / durationMs);
      setShown(Math.round(from + (target - from) * (1 - (1 - part) ** 3)));
      if (part < 1) frame = requestAnimationFrame(step);
    });
    return () => cancelAnimationFrame(frame);
  }, [target, durationMs, latest]);
  return shown;
}
