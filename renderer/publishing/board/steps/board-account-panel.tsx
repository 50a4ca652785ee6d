import { Suspense } from 'react';
import type { StorePlatform } from '../../../../shared/records/product-code.ts';
import { useBoard } from '../board-context.ts';
import { InlineStorePanel } from './inline-store-panel.ts';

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
