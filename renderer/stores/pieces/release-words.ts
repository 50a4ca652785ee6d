import type { MessageKey, Translate } from '../../../shared/messages/translate.ts';
import type { releaseMessages } from '../../messages/release/release-messages.ts';

export type ReleaseT = Translate<MessageKey<typeof releaseMessages>>;

/** `t.word` for what is only known to be a word. */
export function cloudWord(
  t: ReleaseT,
  group: 'release.field' | 'release.task' | 'iosr.field',
  word: string,
): string {
  return t.word(`${group}.${word}` as MessageKey<typeof releaseMessages>);
}

/** A field's name without its limits and its question mark. */
export const fieldLabel = (t: ReleaseT, field: string): string =>
  cloudWord(t, 'release.field', field)
    .replace(/[(（][^)）]*[)）]/g, '')
    .replace(/[?？]\s*$/, '')
    .trim();

export const dotted = (...parts: (string | false | undefined)[]): string => parts.filter(Boolean).join(' · ');
