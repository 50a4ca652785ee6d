import { registerListingDrafts } from '../../../stores/listing-draft/operations.ts';
import { registerStorePictures } from '../../../stores/pictures/operations.ts';
import type { ErrorReporter } from '../../../telemetry/error-reporter.ts';
import type { House } from '../../shell.ts';
import type { Agent } from '../products/agent.ts';
import type { offerPreviews } from '../products/previews.ts';
import type { OpenedProjects } from '../products/projects.ts';

type Needs = OpenedProjects & ReturnType<typeof offerPreviews> & { reporter: ErrorReporter };

/** What Tova makes for a store's listing: its pictures and a draft of its words. */
export function offerStoreListings({ registry, windows }: House, needs: Needs, { hub, models }: Agent): void {
  const { projects, previews, startPreview, reporter, settings } = needs;
  const handle = registry.registerHandler;
  registerStorePictures({
    ...{ handle, projects, windows, startPreview },
    previewState: (id) => previews.previewOf(id)?.state,
    report: (error, context) => reporter.report('desktop-main', error, context),
  });
  registerListingDrafts({
    ...{ handle, projects, settings },
    draftModel: (project) => models.draftModel(project),
    messagesOf: async ({ dir }) => (await hub.conversations.read(dir)).messages,
  });
}
