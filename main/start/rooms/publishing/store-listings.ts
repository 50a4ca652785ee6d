import { registerListingDrafts } from '../../../stores/listing-draft/operations.ts';
import { registerStorePictures } from '../../../stores/pictures/operations.ts';
import type { House } from '../../shell.ts';
import type { Agent } from '../products/agent.ts';
import type { Products } from '../products/open-projects.ts';
import type { offerPreviews } from '../products/previews.ts';
import type { Telemetry } from '../telemetry.ts';

interface ListingNeeds extends ReturnType<typeof offerPreviews> {
  products: Products;
  telemetry: Telemetry;
  agent: Agent;
}

/** What Tova makes for a store's listing: its pictures and a draft of its words. */
export function offerStoreListings({ registry, windows }: House, needs: ListingNeeds): void {
  const { previews, startPreview } = needs;
  const { projects, settings } = needs.products;
  const { hub, models } = needs.agent;
  const handle = registry.registerHandler;
  registerStorePictures({
    ...{ handle, projects, windows, startPreview },
    previewState: (id) => previews.previewOf(id)?.state,
    report: (error, context) => needs.telemetry.reporter.report('desktop-main', error, context),
  });
  registerListingDrafts({
    ...{ handle, projects, settings },
    draftModel: (project) => models.draftModel(project),
    messagesOf: async ({ dir }) => (await hub.conversations.read(dir)).messages,
  });
}
