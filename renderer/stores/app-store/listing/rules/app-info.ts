import type {
  ReleaseContent,
  ReleaseDraft,
} from '../../../../../shared/records/publishing/release-workflow.ts';
import type { PlayCategory } from '../../../../../shared/records/publishing/store-choices.ts';

export type AppInfoForm = Pick<
  ReleaseContent,
  'ads' | 'userInteraction' | 'news' | 'audience' | 'assumed'
> & {
  category?: PlayCategory;
  email: string;
};

export const appInfoOf = ({ listing, content }: ReleaseDraft): AppInfoForm => ({
  category: listing.category,
  email: listing.supportEmail,
  ads: content.ads,
  userInteraction: content.userInteraction ?? 'unknown',
  news: content.news,
  audience: content.audience,
  assumed: content.assumed ?? [],
});

/** An answer that the person gives is no longer assumed. */
export const answered = ({ assumed }: AppInfoForm, fields: Partial<AppInfoForm>): Partial<AppInfoForm> => ({
  ...fields,
  assumed: assumed.filter((name) => !(name in fields)),
});

export function withAppInfo(draft: ReleaseDraft, changes: Partial<AppInfoForm>): ReleaseDraft {
  const { category, email, ...answers } = { ...appInfoOf(draft), ...changes };
  return {
    ...draft,
    listing: { ...draft.listing, category: category ?? draft.listing.category, supportEmail: email.trim() },
    content: { ...draft.content, ...answers },
  };
}
