import { locales } from '../../../shared/messages/languages.ts';
import type { MessageKey, Translate } from '../../../shared/messages/translate.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { currentT } from '../../ui/language/locale.ts';
import type { EndpointState } from '../state/endpoint.ts';

type Picked = NonNullable<EndpointState['pickedElement']>;

/** As the person knows it: most parts of a game have neither words nor a name. */
export function pickedLabel(
  { tag, text, heading }: Picked,
  t: Translate<MessageKey<typeof workspaceMessages>>,
): string {
  if (text) return t('picker.chip', { tag, text });
  return heading ? t('picker.chipPartOf', { heading }) : t('picker.chipPart');
}

/** Tells the agent which element of the preview the next line speaks of. */
export function pickedContext({ tag, text, path, page, heading }: Picked): string {
  const t = currentT(workspaceMessages);
  const section = heading ? t('picker.heading', { heading }) : '';
  return t('picker.context', { tag, text: text || '-', path, page, heading: section });
}

/** In every language: a message stays in the chat when the window's language changes. */
const contextLines = locales.map((language) => {
  const literal = (key: 'picker.context' | 'picker.heading') =>
    (workspaceMessages[language][key] ?? '').replace(/[.*+?^$()|[\]\\]/g, '\\$&');
  const line = literal('picker.context').replace('{heading}', () => `(?:${literal('picker.heading')})?`);
  return new RegExp(`^${line.replace(/\{(\w+)\}/g, '(?<$1>.*?)')}\n`);
});

/** The person's own words, and the element that they were said about. */
export function splitPicked(text: string): { words: string; picked?: Picked } {
  for (const line of contextLines) {
    const { 0: context, groups } = line.exec(text) ?? {};
    if (context && groups) {
      const { tag = '', text: label = '', path = '', page = '', heading = '' } = groups;
      const picked = { tag, text: label === '-' ? '' : label, path, page, heading };
      return { words: text.slice(context.length), picked };
    }
  }
  return { words: text };
}
