import { lazy, Suspense } from 'react';
import type { InspirationState } from './inspiration.ts';
import type { InspirationPanelProps } from './inspiration-panel.tsx';

const InspirationPanel = lazy(async () => ({
  default: (await import('./inspiration-panel.tsx')).InspirationPanel,
}));

/** Nothing while no search is open; the panel is loaded with the first one. */
export function LazyInspirationPanel({
  state,
  ...props
}: Omit<InspirationPanelProps, 'state'> & { state: InspirationState }) {
  if (state.status === 'idle') return null;
  return (
    <Suspense>
      <InspirationPanel state={state} {...props} />
    </Suspense>
  );
}
