import { useEffect, useState } from 'react';

/** About a window full. */
const rowsPerFrame = 10;

/** Grows to the wanted number of rows over a few frames: the newest show at once, and no step holds up a key. */
export function useDrawnCount(wanted: number): number {
  const [painted, setPainted] = useState(0);
  const count = Math.min(wanted, painted + rowsPerFrame);
  useEffect(() => {
    const frame = requestAnimationFrame(() => setPainted(count));
    return () => cancelAnimationFrame(frame);
  }, [count]);
  return count;
}
