import { useLayoutEffect, useRef } from 'react';

/** The newest value, for handlers and effects that must not start again when it changes. */
export function useLatest<Value>(value: Value): { readonly current: Value } {
  const latest = useRef(value);
  useLayoutEffect(() => {
    latest.current = value;
  });
  return latest;
}
