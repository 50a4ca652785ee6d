import { releaseMessages } from '../../../../messages/release/release-messages.ts';
import { LinkButton } from '../../../../ui/controls/button.tsx';
import { SpinnerLine } from '../../../../ui/controls/tide.tsx';
import { useT } from '../../../../ui/language/locale.ts';
import { Failure } from '../../../../ui/notices/failure.tsx';
import type { LiveDraft } from '../state/use-release-draft.ts';

/** Stands in a form's place while there is no draft. */
export function DraftWait({ draft, says }: { draft: LiveDraft; says?: string }) {
  const t = useT(releaseMessages);
  if (!draft.error) return <SpinnerLine>{says ?? t('iosr.loading')}</SpinnerLine>;
  return (
    <Failure error={draft.error}>
      <LinkButton onClick={draft.reload}>{t('iosr.reload')}</LinkButton>
    </Failure>
  );
}
