import { type StoreLanguage, storeLanguageOf } from '../../../shared/records/publishing/store-choices.ts';
import { currentLocale } from '../../settings/language.ts';

/** The language of the interface, as the cloud's prompts and the stores name it. */
export const draftLanguage = (): StoreLanguage => storeLanguageOf[currentLocale()];
