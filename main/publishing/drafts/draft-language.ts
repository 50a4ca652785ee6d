import type { Locale } from '../../../shared/messages/languages.ts';
import type { StoreLanguage } from '../../../shared/records/publishing/store-choices.ts';
import { currentLocale } from '../../settings/language.ts';

const languages: Record<Locale, StoreLanguage> = { zh: 'zh-CN', en: 'en-US', id: 'id' };

/** The language of the interface, as the cloud's prompts and the stores name it. */
export const draftLanguage = (): StoreLanguage => languages[currentLocale()];
