import { windowLocale } from '../language/locale.ts';

/** With the comma of the window's language. */
export const listed = (items: readonly string[]): string => items.join(windowLocale() === 'zh' ? '、' : ', ');
