import { useEffect, useState } from 'react';

/** Redraws its owner once a second while active, for clocks that run. */
export function useSecondTick(active = true): void {
  const [, tick] = useState(0);
  useEffect(() => {
    if (!active) return;
    const timer = setInterval(() => tick((count) => count + 1), 1000);
    return () => clearInterval(timer);
  }, [active]);
}
