import { useCallback, useEffect, useRef, useState } from 'react';
import { useLatest } from './use-latest.ts';

/** A switch whose truth lives in the main process: follows the click at once, then the answer; a failure puts it back. */
export function useOptimisticToggle(
  read: () => Promise<boolean>,
  write: (on: boolean) => Promise<boolean>,
): [boolean | undefined, (on: boolean) => void] {
  const [on, setOn] = useState<boolean>();
  const operations = useLatest({ read, write });
  const changes = useRef(0);
  useEffect(() => {
    let left = false;
    operations.current.read().then(
      (answer) => {
        if (!left && changes.current === 0) setOn(answer);
      },
      () => {},
    );
    return () => {
      left = true;
    };
  }, [operations]);
  const change = useCallback(
    (next: boolean) => {
      const mine = ++changes.current;
      const settle = (answer: boolean) => {
        if (changes.current === mine) setOn(answer);
      };
      setOn(next);
      operations.current.write(next).then(settle, () => settle(!next));
    },
    [operations],
  );
  return [on, change];
}
