import { useEffect, useRef, useState } from 'react';
import { usePageMessages } from '../page/use-page-messages.ts';

const previewSlowMs = 6000;
const previewGiveUpMs = 45_000;
const greetingMs = 1000;

export type LoadState = 'loading' | 'slow' | 'done';

/** A page that greets with its colour will also say when it has drawn; any other is done soon after it has loaded. */
export function usePreviewLoadState(src: string): { state: LoadState; onLoad: () => void } {
  const [held, setHeld] = useState<{ src: string; state: LoadState }>({ src, state: 'loading' });
  if (held.src !== src) setHeld({ src, state: 'loading' });
  const hasGreeted = useRef(false);
  const afterLoad = useRef<ReturnType<typeof setTimeout>>(undefined);

  useEffect(() => {
    hasGreeted.current = false;
    const slow = setTimeout(
      () => setHeld((now) => (now.state === 'loading' ? { src, state: 'slow' } : now)),
      previewSlowMs,
    );
    const giveUp = setTimeout(() => setHeld({ src, state: 'done' }), previewGiveUpMs);
    return () => {
      for (const timer of [slow, giveUp, afterLoad.current]) clearTimeout(timer);
    };
  }, [src]);

  const finish = () => setHeld((now) => (now.state === 'done' ? now : { src, state: 'done' }));
  usePageMessages(({ type }) => {
    if (type === 'tova:top-color') hasGreeted.current = true;
    if (['tova:painted', 'tova:refused', 'tova:no-front-page'].includes(type)) finish();
  });

  const onLoad = () => {
    clearTimeout(afterLoad.current);
    afterLoad.current = setTimeout(() => hasGreeted.current || finish(), greetingMs);
  };
  return { state: held.state, onLoad };
}
