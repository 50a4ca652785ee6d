import type { ProductGroup } from '../../../shared/products/products.ts';
import { velmora } from '../../ui/bridge.ts';
import { friendlyError } from '../../ui/errors/friendly-error.ts';
import { showNoticeFor } from '../state/chat.ts';
import { changeProject } from '../state/products.ts';

/** `product` is the one whose name was being edited, whatever is selected by now. */
export async function commitRename({ root }: Pick<ProductGroup, 'root'>, draft: string): Promise<void> {
  const name = draft.trim();
  if (!name || name === root.name) return;
  try {
    const renamed = await velmora.renameProject(root.id, name);
    changeProject(renamed.id, { name: renamed.name });
  } catch (failure) {
    showNoticeFor(root, friendlyError(failure));
  }
}
