import './error-text.css';
import { basicMessages } from '../../messages/basic/basic-messages.ts';
import { Fold } from '../controls/fold.tsx';
import { useT } from '../language/locale.ts';
import { rawErrorFor } from './raw-errors.ts';

/** A friendly error with the technical text behind it, folded. */
export function ErrorText({ text }: { text: string }) {
  const t = useT(basicMessages);
  if (!text) return null;
  const raw = rawErrorFor(text);
  return (
    <>
      {text}
      {raw && (
        <Fold className="error-raw" summary={t('perr.tech')}>
          <code>{raw}</code>
        </Fold>
      )}
    </>
  );
}
