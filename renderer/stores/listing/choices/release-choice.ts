import type { ListingChoice } from '../../../../shared/bridge/areas/release/play-store.ts';
import { UserError } from '../../../ui/errors/friendly-error.ts';
import { makeStore } from '../../../ui/store.ts';

export type ChoiceField = 'category' | 'health';
export type ChoiceId = ListingChoice['id'];

export interface ReleaseChoiceRequest {
  projectId: string;
  field: ChoiceField;
  resolve: (ids: ChoiceId[] | null) => void;
}

/** Not a failure: what was asked for is left to the person. */
export class ReleaseChoiceCancelled extends UserError {}

/** The question that is on the screen. A newer one takes its place. */
export const openChoice = makeStore<ReleaseChoiceRequest | undefined>(undefined);

/** Asks in the middle of other work. Never answers an empty list. */
export const askReleaseChoice = (projectId: string, field: ChoiceField, cancelText: string) =>
  new Promise<ChoiceId[]>((answer, fail) => {
    openChoice.get()?.resolve(null);
    const request: ReleaseChoiceRequest = {
      projectId,
      field,
      resolve(ids) {
        // an answer that was still being looked up must not put away the next question
        openChoice.set((now) => (now === request ? undefined : now));
        if (ids?.length) answer(ids);
        else fail(new ReleaseChoiceCancelled(cancelText));
      },
    };
    openChoice.set(request);
  });

const releaseChoiceDefaults: Record<ChoiceField, ChoiceId[]> = {
  category: ['TOOLS', 'PRODUCTIVITY', 'LIFESTYLE', 'EDUCATION', 'BUSINESS'],
  health: ['activity', 'nutrition', 'sleep', 'mental', 'other'],
};

/** Three to five options. */
export function padChoiceOptions(field: ChoiceField, suggested: readonly ListingChoice[]): ListingChoice[] {
  const kept = suggested.slice(0, 5);
  const usual = releaseChoiceDefaults[field].filter((id) => !kept.some((option) => option.id === id));
  return [...kept, ...usual.map((id) => ({ id }))].slice(0, Math.max(3, kept.length));
}

export const lookupChoiceIds = (field: ChoiceField, options: readonly ListingChoice[]): ChoiceId[] =>
  options.slice(0, field === 'category' ? 1 : 5).map(({ id }) => id);
