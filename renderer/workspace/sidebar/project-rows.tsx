import { type KeyboardEvent, memo, useState } from 'react';
import { endpointMode, type ProductGroup } from '../../../shared/products.ts';
import { classes } from '../../common/controls/classes.ts';
import { usePolling } from '../../common/hooks/use-polling.ts';
import { useLocale, useT } from '../../common/language/locale.ts';
import { KindTag } from '../../common/lists/marks.tsx';
import { useStore } from '../../common/store.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { endpointLabelKey } from '../products/endpoint-kind.ts';
import { EndpointTabs } from '../products/endpoint-tabs.tsx';
import { openProduct, openProject } from '../products/open-project.ts';
import { relativeTime } from '../products/relative-time.ts';
import { productGroups, products, selectedProduct, showStart } from '../state/products.ts';
import { projectMetaLine } from './project-meta-line.ts';

export function ProjectRows() {
  const t = useT(workspaceMessages);
  const state = useStore(products);
  const [now, setNow] = useState(Date.now);
  usePolling(() => setNow(Date.now()), 60_000); // "2 min ago" grows older
  const selected = selectedProduct(state);
  return (
    <div className="rows">
      {showStart(state) && <p className="none">{t('sidebar.empty')}</p>}
      {productGroups(state).map((product) => (
        <ProjectRow
          key={product.id}
          product={product}
          currentId={product === selected ? state.selectedId : undefined}
          now={now}
        />
      ))}
    </div>
  );
}

interface ProjectRowProps {
  product: ProductGroup;
  /** The selected endpoint, when it is one of this product's. */
  currentId?: string;
  now: number;
}

const ProjectRow = memo(function ProjectRow({ product, currentId, now }: ProjectRowProps) {
  const t = useT(workspaceMessages);
  const language = useLocale();
  const { name, root, endpoints } = product;
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return;
    event.preventDefault();
    openProduct(product);
  };
  return (
    // biome-ignore lint/a11y/useSemanticElements: it holds the tabs, which a button element may not
    <div
      className={classes('project', currentId && 'active')}
      role="button"
      tabIndex={0}
      aria-current={currentId !== undefined || undefined}
      onClick={() => openProduct(product)}
      onKeyDown={onKeyDown}
    >
      <b className="cut">{name}</b>
      <div
        className="meta"
        title={endpoints.map((record) => projectMetaLine(record, t, endpoints)).join('\n')}
      >
        {endpoints.length === 1 && <KindTag kind={endpointMode(root)}>{t(endpointLabelKey(root))}</KindTag>}
        <EndpointTabs endpoints={endpoints} currentId={currentId} onOpen={openProject} />
        {endpoints.some(({ source }) => source?.kind === 'publish') && (
          <span title={t('sidebar.externalTitle')}>{t('sidebar.external')}</span>
        )}
        <time dateTime={root.updatedAt}>{relativeTime(root.updatedAt, t, language, now)}</time>
      </div>
    </div>
  );
});
