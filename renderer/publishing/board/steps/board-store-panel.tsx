import { lazy, Suspense, useEffect, useRef } from 'react';
import type { StorePlatform } from '../../../../shared/records/product-code.ts';
import { useBoard } from '../board-context.ts';

const InlineStorePanel = lazy(async () => ({
  default: (await import('../../../stores/panel/inline-store-panel.tsx')).InlineStorePanel,
}));

/** Google Play's release steps; they come into view each time they are asked for. */
export function BoardStorePanel() {
  const { project, playStepsAsked } = useBoard();
  const anchor = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (playStepsAsked > 0) anchor.current?.scrollIntoView({ behavior: 'smooth', block: 'start' });
  }, [playStepsAsked]);
  return (
    <div ref={anchor}>
      <Suspense>
        <InlineStorePanel project={project} />
      </Suspense>
    </div>
  );
}

/** The panel opens at the top of the board, far from the link that asks for it. */
function bringIntoView(anchor: HTMLElement | null): void {
  anchor?.scrollIntoView({ block: 'start' });
}

export function BoardAccountPanel() {
  const { project, actions, showSystem, accountSetup, setAccountSetup } = useBoard();
  const done = (turnTo?: StorePlatform) => {
    if (turnTo) showSystem(turnTo);
    setAccountSetup(undefined);
    actions.load();
  };
  return (
    <Suspense>
      <div ref={bringIntoView} />
      <InlineStorePanel key={accountSetup} project={project} store={accountSetup} onAccountDone={done} />
    </Suspense>
  );
}
