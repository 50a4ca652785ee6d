import { isInScope, type ProductGroup } from '../../../../shared/products/products.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { ErrorText } from '../../../ui/errors/error-text.tsx';
import { useSecondTick } from '../../../ui/hooks/time/use-second-tick.ts';
import { Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { useStore } from '../../../ui/store.ts';
import { endpointLabelKey } from '../../products/endpoint-kind.ts';
import { chat } from '../../state/chat.ts';
import { useSelectedProduct } from '../../state/products.ts';
import { type ProductRun, useProductRun } from '../../state/turns.ts';

/** The line above the composer: how far a message to the whole product has come, or the workspace's notice. */
export function ComposerNote() {
  const product = useSelectedProduct();
  const run = useProductRun();
  const notice = useStore(chat, (now) => now.notice);
  return (
    <div className="composer-note" role="status">
      {product && run ? (
        <ProductProgress product={product} run={run} />
      ) : (
        notice && (
          <div>
            <ErrorText text={notice} />
          </div>
        )
      )}
    </div>
  );
}

function ProductProgress({ product, run }: { product: ProductGroup; run: ProductRun }) {
  const t = useT(workspaceMessages);
  useSecondTick();
  const min = Math.floor((Date.now() - run.startedAt) / 60_000);
  const working = min >= 1 ? t('workspace.inProgressMin', { min }) : t('workspace.inProgress');
  const inScope = product.endpoints.filter((one) => isInScope(run.scope, one));
  return inScope.map((one) => {
    const label = t(endpointLabelKey(one));
    return run.done.includes(one.id) ? (
      <span key={one.id} className="done">
        <Icon name="tick" size={12} />
        {label}
      </span>
    ) : (
      <span
        key={one.id}
      >{`${label} ${one.id === run.workingEndpointId ? working : t('workspace.queued')}`}</span>
    );
  });
}
