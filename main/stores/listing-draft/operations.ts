import { releaseSuggestion } from '../../../shared/bridge/areas/release/play-store.ts';
import type { ChatMessage } from '../../../shared/records/chat-message.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { asStoreLanguage } from '../../../shared/records/publishing/store-choices.ts';
import type { Model } from '../../models/model.ts';
import { AppError, invalidRequestError } from '../../operations/errors.ts';
import type { RegisterHandler } from '../../operations/registry.ts';
import type { ProjectManager } from '../../projects/manager.ts';
import type { ProjectSettings } from '../../projects/records/settings.ts';

export interface ListingDraftParts {
  handle: RegisterHandler;
  projects: Pick<ProjectManager, 'require'>;
  settings: Pick<ProjectSettings, 'read'>;
  draftModel(project: ProjectRecord): Promise<Model>;
  messagesOf(project: ProjectRecord): Promise<ChatMessage[]>;
}

export function registerListingDrafts({
  handle,
  projects,
  settings,
  draftModel,
  messagesOf,
}: ListingDraftParts): void {
  handle(releaseSuggestion, async (_page, { projectId, language, choices }) => {
    const isKnown = !choices || ['category', 'health'].includes(choices.field);
    if (!isKnown || !asStoreLanguage(language)) throw invalidRequestError();
    const project = await projects.require(projectId);
    if ((await settings.read(project)).sharedFrom) throw new AppError('store.ownerDrafts');
    const [{ suggestReleaseListing }, model, messages] = await Promise.all([
      import('./suggest-listing.ts'),
      draftModel(project),
      messagesOf(project),
    ]);
    const question = choices && {
      ...choices,
      hint: typeof choices.hint === 'string' ? choices.hint : undefined,
    };
    return suggestReleaseListing({ project, model, messages }, language, question);
  });
}
