import { websiteOf } from '../../../shared/products/products.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { friendlyError } from '../../ui/errors/friendly-error.ts';
import { currentT } from '../../ui/language/locale.ts';
import { patch } from '../../ui/store.ts';
import { putIntoComposer } from '../sending/composer-draft.ts';
import { showNotice, showNoticeFor } from '../state/chat.ts';
import { dialogs } from '../state/dialogs.ts';
import { isInSelectedProduct, products, selectedProduct } from '../state/products.ts';
import { isBusy } from '../state/turns.ts';
import { openProject } from './open-project.ts';
import { refreshProjects } from './refresh-projects.ts';

/** A website's app is asked about in a dialog; an app gets its website at once, with a first request in the composer. */
export async function addEndpoint(): Promise<void> {
  const product = selectedProduct();
  if (!product || products.get().addingEndpoint || isBusy()) return;
  const web = websiteOf(product);
  if (web) return patch(dialogs, { makeAppFor: web });
  patch(products, { addingEndpoint: true });
  showNotice(undefined);
  try {
    const website = await velmora.addWebsiteEndpoint(product.root.id);
    await refreshProjects();
    // That has taken a while: the person may be writing somewhere else by now.
    if (isInSelectedProduct(website) && !dialogs.get().memoryEditor) await openProject(website);
    putIntoComposer(product.id, { text: currentT(workspaceMessages)('workspace.webPrompt'), images: [] });
  } catch (failure) {
    showNoticeFor(product.root, friendlyError(failure));
  } finally {
    patch(products, { addingEndpoint: false });
  }
}
