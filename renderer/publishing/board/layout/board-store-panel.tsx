import { lazy, Suspense, useEffect, useRef } from 'react';
import type { StorePlatform } from '../../../../shared/records/product-code.ts';
import { addableTarget } from '../../../release/progress/store-rows.ts';
import type { BoardContext } from '../board-context.ts';

const InlineStorePanel = lazy(async () => ({
  default: (await import('../../../stores/panel/inline-store-panel.tsx')).InlineStorePanel,
}));

/** Google Play's release steps; they come into view each time they are asked for. */
export function BoardStorePanel({ c }: { c: BoardContext }) {
  const anchor = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (c.storeAsked > 0) anchor.current?.scrollIntoView({ behavior: 'smooth', block: 'start' });
  }, [c.storeAsked]);
  return (
    <div ref={anchor}>
      <Suspense>
        <InlineStorePanel project={c.props.project} />
      </Suspense>
    </div>
  );
}

/** The panel opens at the top of the board, far from the link that asks for it. */
function bringIntoView(anchor: HTMLElement | null): void {
  anchor?.scrollIntoView({ block: 'start' });
}

export function BoardAccountPanel({ c }: { c: BoardContext }) {
  const done = (turnTo?: StorePlatform) => {
    if (turnTo) {
      c.setAdding(turnTo === addableTarget(c.board.source));
      c.platform.set(turnTo);
    }
    c.setAcct(undefined);
    c.reload();
  };
  return (
    <Suspense>
      <div ref={bringIntoView} />
      <InlineStorePanel key={c.acct} project={c.props.project} store={c.acct} onAccountDone={done} />
    </Suspense>
  );
}
