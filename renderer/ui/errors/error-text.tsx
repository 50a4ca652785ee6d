import { basicMessages } from '../../messages/basic/basic-messages.ts';
import { useT } from '../language/locale.ts';
import { rawErrorFor } from './raw-errors.ts';
import { RawText } from './raw-text.tsx';

/** A friendly error with the technical text behind it, folded. */
export function ErrorText({ text }: { text: string }) {
  const t = useT(basicMessages);
  if (!text) return null;
  const raw = rawErrorFor(text);
  return (
    <>
      {text}
      {raw && <RawText summary={t('perr.tech')}>{raw}</RawText>}
    </>
  );
}
