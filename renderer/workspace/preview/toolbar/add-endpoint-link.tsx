import { appOf, endpointMode, websiteOf } from '../../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { onFirstClick } from '../../../ui/controls/input/first-click.ts';
import { useT } from '../../../ui/language/locale.ts';
import { useStore } from '../../../ui/store.ts';
import { addEndpoint } from '../../products/add-endpoint.ts';
import { cloud } from '../../state/cloud.ts';
import { products, useSelectedProduct } from '../../state/products.ts';
import { useBusy } from '../../state/turns.ts';

/** Offers the side that the person's own product still lacks. */
export function AddEndpointLink({ project }: { project: ProjectRecord }) {
  const t = useT(workspaceMessages);
  const product = useSelectedProduct();
  const owner = useStore(cloud, ({ sharedFrom }) => sharedFrom[project.id]);
  const adding = useStore(products, ({ addingEndpoint }) => addingEndpoint);
  const busy = useBusy();
  if (!product || owner || endpointMode(project) === 'game') return null;
  if (websiteOf(product) && appOf(product)) return null;
  const side = websiteOf(product) ? 'App' : 'Web';
  const label = t(adding ? 'newProject.creatingBtn' : `workspace.add${side}`);
  return (
    <Button
      look="ghost"
      size="small"
      icon="plus"
      className="add-endpoint"
      title={t(`workspace.add${side}Title`)}
      aria-label={label}
      disabled={busy}
      busy={adding}
      onClick={onFirstClick(addEndpoint)}
    >
      <span className="add-label">{label}</span>
    </Button>
  );
}
