import type { MessageKey, Translate } from '../../../shared/messages/translate.ts';
import type { AppStoreState } from '../../../shared/records/publishing/app-store-release.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';

/** How an app stands in the App Store. Apple knows more stages than there are texts for. */
export function stageText(t: Translate<MessageKey<typeof releaseMessages>>, stage: AppStoreState['stage']) {
  const key = `as.stage.${stage}` as const;
  return Object.hasOwn(releaseMessages.zh, key) ? t(key, { step: '' }) : t('as.stage.other');
}
