/*
 * Gives the push key code its texts in the current language.
 */
import {
  defineMessages,
  type MessageKey,
  type MessageParams,
  makeTranslator,
} from '../../../../shared/messages/translate.ts';
import { currentLocale } from '../../../settings/language.ts';
import en from './en.json' with { type: 'json' };
import id from './id.json' with { type: 'json' };
import zh from './zh.json' with { type: 'json' };

export const pushMessages = defineMessages({ zh, en, id });

/**
 * The locale is looked up at each call, so a text kept in a constant would stay in the old
 * language after a change.
 */
export const pushText = (key: MessageKey<typeof pushMessages>, params?: MessageParams): string =>
  makeTranslator(pushMessages, currentLocale())(key, params);

export const listed = (names: readonly string[]): string => names.join(pushText('comma'));
