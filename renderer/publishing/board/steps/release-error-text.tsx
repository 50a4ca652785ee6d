import '../../../common/errors/error-text.css';
import { Fold } from '../../../common/controls/fold.tsx';
import { describeReleaseError } from '../../../common/errors/release-errors.ts';
import { useT } from '../../../common/language/locale.ts';
import { basicMessages } from '../../../messages/basic/basic-messages.ts';

/** What a store answered, in plain words, with its own words folded below. */
export function ReleaseErrorText({ raw, fallback }: { raw?: string; fallback?: string }) {
  const t = useT(basicMessages);
  if (!raw) return fallback;
  const friendly = describeReleaseError(raw, t, { generic: true });
  return (
    <>
      {friendly.text}
      {friendly.raw && (
        <Fold className="error-raw" summary={t('release.errDetails')}>
          <code>{friendly.raw}</code>
        </Fold>
      )}
    </>
  );
}
