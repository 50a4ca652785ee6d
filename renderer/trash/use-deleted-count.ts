import { useEffect, useState } from 'react';
import { velmora } from '../ui/bridge.ts';

/** How many projects lie in the trash, asked anew whenever `enabled` turns on. */
export function useDeletedCount(enabled: boolean): number {
  const [count, setCount] = useState(0);
  useEffect(() => {
    if (!enabled) return;
    velmora.deletedProjects().then(
      ({ length }) => setCount(length),
      () => {}, // the trash itself tells why it can't be read
    );
  }, [enabled]);
  return count;
}
