import { basicMessages } from '../../messages/basic/basic-messages.ts';
import { useT } from '../language/locale.ts';
import { RawText } from './raw-text.tsx';
import { describeReleaseError } from './release-errors.ts';

/** What a store answered, in plain words, with its own words folded below. */
export function ReleaseErrorText({ raw, fallback }: { raw?: string; fallback?: string }) {
  const t = useT(basicMessages);
  if (!raw) return fallback;
  const friendly = describeReleaseError(raw, t, { generic: true });
  return (
    <>
      {friendly.text}
      {friendly.raw && <RawText>{friendly.raw}</RawText>}
    </>
  );
}
