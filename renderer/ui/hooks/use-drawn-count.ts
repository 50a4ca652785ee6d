import { useEffect, useState } from 'react';

/**
 * Grows to the wanted number of rows over a few frames: a window full of them shows at once, and no step holds up a
 * key.
 */
export function useDrawnCount(wanted: number, windowFull: number): number {
  const [painted, setPainted] = useState(0);
  const count = Math.min(wanted, painted + windowFull);
  useEffect(() => {
    const frame = requestAnimationFrame(() => setPainted(count));
    return () => cancelAnimationFrame(frame);
  }, [count]);
  return count;
}
