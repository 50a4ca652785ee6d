import { useLayoutEffect, useRef } from 'react';
import { useLatest } from '../hooks/use-latest.ts';
import { pushEscape } from './escape-stack.ts';
import { useModalFocusTrap } from './focus-trap.ts';

/** While mounted, Escape closes this and nothing beneath it. First child of a modal's backdrop, or inside a drop-down. */
export function EscapeCloser({ onClose }: { onClose?: () => void }) {
  const marker = useRef<HTMLElement>(null);
  const latest = useLatest(onClose);
  useLayoutEffect(
    () =>
      pushEscape({
        get onClose() {
          return latest.current;
        },
      }),
    [latest],
  );
  useModalFocusTrap(marker);
  return <span ref={marker} data-esc="" hidden />;
}
