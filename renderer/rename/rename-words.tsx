import type { Translate } from '../../shared/messages/translate.ts';
import { renameMessages } from '../messages/rename/rename-messages.ts';
import { listed } from '../ui/labels/listed.ts';

export type RenameTranslate = Translate<keyof typeof renameMessages.zh>;

const beta = 'beta:';

const renameFieldKey = (key: string) => `rename.f.${key.startsWith(beta) ? 'beta' : key}`;

/** What isn't a store text, such as a file, goes by its own name. */
export function renameFieldLabel(t: RenameTranslate, key: string): string {
  const label = renameFieldKey(key);
  return Object.hasOwn(renameMessages.zh, label) ? t.built(label, { lang: key.slice(beta.length) }) : key;
}

export const renameFieldList = (t: RenameTranslate, keys: readonly string[]): string =>
  listed(keys.map((key) => renameFieldLabel(t, key)));

export const RenameSwap = ({ a, b }: { a: string; b: string }) => (
  <span className="rename-swap">
    {a !== b && (
      <>
        <del>{a}</del>
        {' → '}
      </>
    )}
    <b>{b}</b>
  </span>
);
