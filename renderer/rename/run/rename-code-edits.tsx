import type { RenameEdit } from '../../../shared/bridge/areas/release/rename.ts';
import { renameMessages } from '../../messages/rename/rename-messages.ts';
import { useT } from '../../ui/language/locale.ts';
import { RenameSwap } from '../rename-words.tsx';

export function RenameCodeEdits({ edits }: { edits: readonly RenameEdit[] }) {
  const t = useT(renameMessages);
  return (
    <section>
      <h4>{t(edits.length > 0 ? 'rename.codeAsk' : 'rename.codeNone')}</h4>
      <ul className="rename-edits">
        {edits.map(({ file, before, after }, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a file may hold the same text twice
          <li key={at}>
            <code>{file}</code>
            <RenameSwap a={before} b={after} />
          </li>
        ))}
      </ul>
    </section>
  );
}
