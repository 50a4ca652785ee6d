import { CopyTestflightLink } from '../../../stores/app-store/testflight/copy-testflight-link.tsx';
import { ReleaseErrorText } from '../../../ui/errors/release-error-text.tsx';
import { Says } from '../../../ui/signs/sign.tsx';
import { ActButtons, type ActRunner } from '../now/act-buttons.tsx';
import type { FocusCardSpec } from '../now/cards/focus-card-spec.ts';

/** The next thing in a row: as small as the rest of it, with what the store has answered. */
export function StepView({ step, ...acts }: ActRunner & { step: FocusCardSpec }) {
  const { sign, title, text, storeError, installLink, primary, others } = step;
  const note = (text || storeError) && (
    <>
      {text}
      <ReleaseErrorText raw={storeError} />
    </>
  );
  return (
    <Says sign={sign} title={title} note={note}>
      {installLink && <CopyTestflightLink url={installLink} />}
      <ActButtons key={title} primary={primary} others={others} links="accent" {...acts} />
    </Says>
  );
}
