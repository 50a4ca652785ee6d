import { type KeyboardEvent, memo, useState } from 'react';
import { endpointMode, type ProductGroup } from '../../../shared/products/products.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { classes } from '../../ui/controls/classes.ts';
import { useStored } from '../../ui/hooks/stored.ts';
import { usePolling } from '../../ui/hooks/time/use-polling.ts';
import { useDrawnCount } from '../../ui/hooks/use-drawn-count.ts';
import { Caret } from '../../ui/icons/icon.tsx';
import { useT } from '../../ui/language/locale.ts';
import { Avatar, KindTag } from '../../ui/lists/marks.tsx';
import { SideListSkeleton } from '../../ui/lists/skeleton.tsx';
import { useStore } from '../../ui/store.ts';
import { CloudRows } from '../cloud/cloud-rows.tsx';
import { refreshUntoldStatuses } from '../cloud/status/cloud-status.ts';
import { ListingBadge, RowStatus } from '../cloud/status/status-marks.tsx';
import { endpointLabelKey } from '../products/endpoint-kind.ts';
import { EndpointTabs } from '../products/endpoint-tabs.tsx';
import { openProduct } from '../products/open-project.ts';
import { relativeTime } from '../products/relative-time.ts';
import { cloud } from '../state/cloud.ts';
import { productGroups, products, selectedProduct, showStart } from '../state/products.ts';
import { isSignedIn, session } from '../state/session.ts';
import { projectMetaLine } from './project-meta-line.ts';

/** No row is lower, at the usual size of text. */
const rowHeight = 50;

export function ProjectRows() {
  const t = useT(workspaceMessages);
  const state = useStore(products);
  const [now, setNow] = useState(Date.now);
  usePolling(() => setNow(Date.now()), 60_000); // "2 min ago" grows older
  usePolling(refreshUntoldStatuses, 15_000);
  const selected = selectedProduct(state);
  const sharedFrom = useStore(cloud, (known) => known.sharedFrom);
  const shareEnded = useStore(cloud, (known) => known.shareEnded);
  const [fold, setFold] = useStored('tova-shared-folded');
  const isOpen = fold !== '1';
  const ownerOf = ({ endpoints }: ProductGroup) =>
    endpoints.map(({ id }) => (shareEnded[id] ? undefined : sharedFrom[id])).find(Boolean);
  const { own = [], shared = [] } = Object.groupBy(productGroups(state), (one) =>
    ownerOf(one) ? 'shared' : 'own',
  );
  const drawn = useDrawnCount(own.length + shared.length, Math.ceil(window.innerHeight / rowHeight));
  const row = (product: ProductGroup) => (
    <ProjectRow
      key={product.id}
      product={product}
      currentId={product === selected ? state.selectedId : undefined}
      ownerName={ownerOf(product)}
      now={now}
    />
  );
  return (
    <div className="rows">
      <CloudRows />
      {showStart(state) && <NoProducts />}
      {own.slice(0, drawn).map(row)}
      {shared.length > 0 && (
        <button
          type="button"
          className="shared-fold"
          data-hint="shared"
          aria-expanded={isOpen}
          onClick={() => setFold(isOpen ? '1' : '0')}
        >
          <Caret open={isOpen} />
          {`${t('sidebar.sharedProducts')} · ${shared.length}`}
        </button>
      )}
      {isOpen && shared.slice(0, Math.max(0, drawn - own.length)).map(row)}
    </div>
  );
}

function NoProducts() {
  const t = useT(workspaceMessages);
  const signedIn = useStore(session, isSignedIn);
  const loaded = useStore(cloud, (known) => known.restorableLoaded);
  if (signedIn && !loaded) return <SideListSkeleton label={t('sidebar.loadingCloud')} />;
  return <p className="none">{t('sidebar.empty')}</p>;
}

function Owner({ product, name }: { product: ProductGroup; name: string }) {
  const t = useT(workspaceMessages);
  const picture = useStore(cloud, (known) =>
    product.endpoints.map(({ id }) => known.sharedAvatars[id]).find(Boolean),
  );
  const label = t('sidebar.sharedBy', { name });
  return (
    <span className="owner" role="img" title={label} aria-label={label}>
      <Avatar name={product.name.trim() || '·'} kind={endpointMode(product.root)} />
      <Avatar name={name} kind="person" picture={picture} size={16} />
    </span>
  );
}

interface ProjectRowProps {
  product: ProductGroup;
  /** The selected endpoint, when it is one of this product's. */
  currentId?: string;
  /** For somebody else's product. */
  ownerName?: string;
  now: number;
}

const ProjectRow = memo(function ProjectRow({ product, currentId, ownerName, now }: ProjectRowProps) {
  const t = useT(workspaceMessages);
  const { name, root, endpoints } = product;
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return;
    event.preventDefault();
    openProduct(product);
  };
  return (
    // biome-ignore lint/a11y/useSemanticElements: it holds the tabs, which a button element may not
    <div
      className={classes('project', currentId && 'active', ownerName && 'with-owner')}
      role="button"
      tabIndex={0}
      aria-current={currentId !== undefined || undefined}
      onClick={() => openProduct(product)}
      onKeyDown={onKeyDown}
    >
      {ownerName && <Owner product={product} name={ownerName} />}
      <div className="first">
        <b className="cut">{name}</b>
        <RowStatus project={root} />
      </div>
      <div
        className="meta"
        title={endpoints.map((record) => projectMetaLine(record, t, endpoints)).join('\n')}
      >
        {endpoints.length === 1 && <KindTag kind={endpointMode(root)}>{t(endpointLabelKey(root))}</KindTag>}
        <EndpointTabs endpoints={endpoints} currentId={currentId} />
        {endpoints.some(({ source }) => source?.kind === 'publish') && (
          <span title={t('sidebar.externalTitle')}>{t('sidebar.external')}</span>
        )}
        <time dateTime={root.updatedAt}>{relativeTime(root.updatedAt, t, now)}</time>
        <ListingBadge project={root} now={now} />
      </div>
    </div>
  );
});
