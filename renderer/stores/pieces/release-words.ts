import type { MessageKey, Translate } from '../../../shared/messages/translate.ts';
import type { releaseMessages } from '../../messages/release/release-messages.ts';

export type ReleaseT = Translate<MessageKey<typeof releaseMessages>>;

/** The text for a word of the cloud. A newer cloud may say one that has none, which then stands as it came. */
export function cloudWord(
  t: ReleaseT,
  group: 'release.field' | 'release.task' | 'iosr.field',
  word: string,
): string {
  const key = `${group}.${word}`;
  const text = t.built(key);
  return text === key ? word : text;
}

/** A field's name without its limits and its question mark. */
export const fieldLabel = (t: ReleaseT, field: string): string =>
  cloudWord(t, 'release.field', field)
    .replace(/[(（][^)）]*[)）]/g, '')
    .replace(/[?？]\s*$/, '')
    .trim();

export const dotted = (...parts: (string | false | undefined)[]): string => parts.filter(Boolean).join(' · ');
