import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { useT } from '../../../ui/language/locale.ts';
import { useStore } from '../../../ui/store.ts';
import { useShareLockedBy } from '../../cloud/sync/share-lock.ts';
import { shownMessages } from '../../conversation/shown-messages.ts';
import { liveStatusText } from '../../events/live-status-text.ts';
import { endpointLabelKey } from '../../products/endpoint-kind.ts';
import { chat } from '../../state/chat.ts';
import { liveTurn } from '../../state/live-turn.ts';
import { useIsBroughtIn, useSelectedProduct } from '../../state/products.ts';
import { useBusy, useProductRun } from '../../state/turns.ts';

/** What the empty input says: what can be written now, and what will become of it. */
export function usePlaceholder(): string {
  const t = useT(workspaceMessages);
  const product = useSelectedProduct();
  const run = useProductRun();
  const busy = useBusy();
  const doing = useStore(liveTurn, (live) => live && liveStatusText(live, t));
  const hasMessages = useStore(chat, () => shownMessages().length > 0);
  const isFinished = useIsBroughtIn();
  const lockedBy = useShareLockedBy();
  if (!product) return t('composer.placeholderNoProject');
  if (lockedBy !== undefined) return t('share.lockedPlaceholder', { name: lockedBy });
  if (run) {
    const working = product.endpoints.find(({ id }) => id === run.workingEndpointId);
    if (!working) return t('composer.placeholderProductPrep');
    return t('composer.placeholderProduct', { endpoint: t(endpointLabelKey(working)) });
  }
  if (busy) return doing ? t('composer.placeholderBusy', { doing }) : t('composer.placeholderBusyPlain');
  return t(hasMessages || isFinished ? 'composer.placeholderNext' : 'composer.placeholderFirst');
}
