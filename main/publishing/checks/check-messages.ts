import type { Locale } from '../../../shared/messages/languages.ts';
import { defineMessages, type MessageKey, type Translate } from '../../../shared/messages/translate.ts';
import { androidCheckMessages } from '../messages/android-check/android-check-messages.ts';
import { commonCheckMessages } from '../messages/common-check/common-check-messages.ts';
import { iosCheckMessages } from '../messages/ios-check/ios-check-messages.ts';

const table = <Language extends Locale>(locale: Language) => ({
  ...androidCheckMessages[locale],
  ...iosCheckMessages[locale],
  ...commonCheckMessages[locale],
});

export const checkMessages = defineMessages({ zh: table('zh'), en: table('en'), id: table('id') });

export type CheckKey = MessageKey<typeof checkMessages>;
export type CheckTranslate = Translate<CheckKey>;
