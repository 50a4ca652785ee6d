import { rawErrorFor } from './raw-errors.ts';
import { RawText } from './raw-text.tsx';

/** A friendly error with the technical text behind it, folded. */
export function ErrorText({ text }: { text: string }) {
  if (!text) return null;
  const raw = rawErrorFor(text);
  return (
    <>
      {text}
      {raw && <RawText>{raw}</RawText>}
    </>
  );
}
