import type { AppFeatures, ReleaseContent } from '../../../shared/records/publishing/release-workflow.ts';
import type { PlayCategory } from '../../../shared/records/publishing/store-choices.ts';
import type { ReleaseT } from '../pieces/release-words.ts';

type Declarations = Pick<ReleaseContent, 'ads' | 'news' | 'userInteraction' | 'audience' | 'assumed'>;

/** Answers what is still open from the app's code. A web view can hide anything, so there a "no" is only assumed. */
export function contentDeclarationDefaults(
  content: Partial<Declarations> & Pick<Declarations, 'audience'>,
  { adSdk, webview, socialTables }: Partial<AppFeatures>,
  category: PlayCategory | undefined,
): Declarations {
  const assumed = new Set(content.assumed);
  const answer = (name: 'ads' | 'news' | 'userInteraction', found: unknown, unsure: unknown) => {
    const given = content[name] ?? 'unknown';
    if (given !== 'unknown') return given;
    if (!found && unsure) assumed.add(name);
    return found ? 'yes' : 'no';
  };
  const ads = answer('ads', adSdk, webview);
  const news = answer('news', category === 'NEWS_AND_MAGAZINES', !category);
  const userInteraction = answer('userInteraction', socialTables?.length, webview);
  if (content.audience === 'unknown') assumed.add('audience');
  const audience = content.audience === 'unknown' ? 'adults' : content.audience;
  return { ads, news, userInteraction, audience, assumed: [...assumed] };
}

export const isNewsMismatch = (
  content: Pick<ReleaseContent, 'news'>,
  category: PlayCategory | undefined,
): boolean => category === 'NEWS_AND_MAGAZINES' && content.news === 'no';

const dataKinds = ['auth', 'billing', 'analytics', 'database', 'ai'] as const;

/** Which data the app's features keep, a line each; empty when there is none. */
export function collectedDataDetails(features: AppFeatures, t: ReleaseT): string {
  const lines = dataKinds.filter((kind) => features[kind]).map((kind) => t(`release.autoData.${kind}`));
  return lines.length ? [...lines, t('release.autoData.tail')].join('\n') : '';
}
