import type { ListingChoice, ListingCopy } from '../../../shared/bridge/areas/release/play-store.ts';
import { publishSourceOf } from '../../../shared/products/products.ts';
import type { ChatMessage } from '../../../shared/records/chat-message.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { StoreLanguage } from '../../../shared/records/publishing/store-choices.ts';
import type { Model } from '../../models/model.ts';
import { askForDraft } from '../../publishing/drafts/ask-for-draft.ts';
import { redacted } from '../../publishing/drafts/redacted.ts';
import { type Ask, draftListingCopy, type ListingQuestion, suggestListingChoices } from './draft-listing.ts';
import { excerpt, productFacts } from './product-facts.ts';

/** How the product was first described, and what it has lately become. */
export async function listingFacts(
  project: ProjectRecord,
  messages: readonly ChatMessage[],
  language: StoreLanguage,
) {
  const spoken = messages.filter(({ role }) => role !== 'system');
  const telling = spoken.length <= 8 ? spoken : [...spoken.slice(0, 2), ...spoken.slice(-6)];
  const facts = {
    project: project.name,
    template: project.template,
    language,
    productFacts: await productFacts(project.dir, publishSourceOf(project)?.appRoot),
    conversation: telling.map(({ role, text }) => ({ role, text: excerpt(text, 1800) })),
  };
  return redacted(JSON.stringify(facts));
}

export async function suggestReleaseListing(
  { project, model, messages }: { project: ProjectRecord; model: Model; messages: readonly ChatMessage[] },
  language: StoreLanguage,
  question?: ListingQuestion,
): Promise<ListingCopy | ListingChoice[]> {
  const facts = await listingFacts(project, messages, language);
  const ask: Ask = (task, request) => askForDraft(model, task, request);
  return question
    ? suggestListingChoices(ask, facts, language, question)
    : draftListingCopy(ask, facts, language);
}
