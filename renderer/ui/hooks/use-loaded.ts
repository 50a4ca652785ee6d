import { useCallback, useEffect, useRef, useState } from 'react';
import { friendlyError } from '../errors/friendly-error.ts';
import { useLatest } from './use-latest.ts';

/** Only a loaded value can be changed: a first load that failed leaves an error, never an empty value to save. */
export type Loaded<Value> = {
  /** Answers once it has been loaded or has failed, so that a poll doesn't overtake a slow answer. */
  reload: () => Promise<void>;
  /** Puts a newer value in place, such as the answer to a save. Does nothing before the first load succeeded. */
  replace: (value: Value | ((now: Value) => Value)) => void;
} & (
  | { state: 'loading'; value?: undefined; error: '' }
  | { state: 'failed'; value?: undefined; error: string }
  | { state: 'loaded'; value: Value; error: string; reloading: boolean }
);

type Held<Value> =
  | { key: unknown; state: 'loading' | 'failed'; error: string }
  | { key: unknown; state: 'loaded'; value: Value; error: string; reloading: boolean };

/**
 * Loads a value for a key and again whenever the key changes; answers for an earlier key or an earlier
 * try are dropped. A later load that fails keeps the value and tells the error beside it.
 * Another `stamp` reloads it: the value stays until the new one is there.
 */
export function useLoaded<Value>(key: unknown, load: () => Promise<Value>, stamp?: unknown): Loaded<Value> {
  const [held, setHeld] = useState<Held<Value>>({ key, state: 'loading', error: '' });
  const current: Held<Value> = Object.is(held.key, key) ? held : { key, state: 'loading', error: '' };
  const latest = useLatest(load);
  const tries = useRef(0);
  const replaced = useRef(0);

  const start = useCallback((): Promise<void> => {
    const mine = ++tries.current;
    const replacedBefore = replaced.current;
    const tell = (next: (now: Held<Value>) => Held<Value>) => {
      if (tries.current === mine) setHeld((now) => next(Object.is(now.key, key) ? now : waiting(key)));
    };
    tell((now) => (now.state === 'loaded' ? { ...now, reloading: true } : waiting(key)));
    return latest.current().then(
      (value) => {
        // What was put in place meanwhile may be newer than what this load has read.
        if (tries.current === mine && replaced.current !== replacedBefore) return start();
        tell(() => ({ key, state: 'loaded', value, error: '', reloading: false }));
      },
      (failure) => {
        const error = friendlyError(failure);
        tell((now) =>
          now.state === 'loaded' ? { ...now, error, reloading: false } : { key, state: 'failed', error },
        );
      },
    );
  }, [key, latest]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the stamp says that the value may have changed
  useEffect(() => {
    start();
    return () => {
      tries.current++;
    };
  }, [start, stamp]);

  const replace = useCallback((value: Value | ((now: Value) => Value)) => {
    replaced.current++;
    setHeld((now) => {
      if (now.state !== 'loaded') return now;
      return {
        ...now,
        value: typeof value === 'function' ? (value as (now: Value) => Value)(now.value) : value,
      };
    });
  }, []);

  return { ...current, reload: start, replace } as Loaded<Value>;
}

const waiting = (key: unknown) => ({ key, state: 'loading', error: '' }) as const;
