import type { Locale } from '../../../shared/messages/languages.ts';
import { windowLocale } from './locale.ts';

/** What stands for a reply that was stopped before its first word, in the language the reply was stored in. */
const markers: Record<Locale, string> = { zh: '（已停止）', en: '(stopped)', id: '(dihentikan)' };
const stoppedMarkers = new Set([...Object.values(markers), '(已停止)']);

export const isStoppedMarker = (text: string): boolean => stoppedMarkers.has(text.trim());

export const localizeStoppedMarker = (text: string, locale = windowLocale()): string =>
  isStoppedMarker(text) ? markers[locale] : text;
