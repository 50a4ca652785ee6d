import { useEffect, useState } from 'react';

const freshMs = 2500;

/** True for a moment after each new stamp but the first. */
export function useFreshFlag(stamp: string | undefined): boolean {
  const [seen, setSeen] = useState({ stamp, isFresh: false });
  if (stamp && stamp !== seen.stamp) setSeen({ stamp, isFresh: Boolean(seen.stamp) });
  useEffect(() => {
    if (!seen.isFresh) return;
    const timer = setTimeout(() => setSeen({ ...seen, isFresh: false }), freshMs);
    return () => clearTimeout(timer);
  }, [seen]);
  return seen.isFresh;
}
