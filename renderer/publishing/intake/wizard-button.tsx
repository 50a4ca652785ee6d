import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import { Button } from '../../ui/controls/button.tsx';
import { Icon } from '../../ui/icons/icon.tsx';
import { useT } from '../../ui/language/locale.ts';
import type { ImportWizardModel } from './use-publish-wizard.ts';

/** Leads on; with `finish` as its words, it makes the product. Says why when it can't. */
export function WizardButton({ w, finish }: { w: ImportWizardModel; finish?: string }) {
  const t = useT(publishMessages);
  const missing = finish ? w.beforeFinish : w.beforeNext;
  return (
    <Button
      look="primary"
      busy={w.creating}
      disabled={w.busy || missing !== undefined}
      title={missing && t(missing)}
      onClick={finish ? w.finish : w.next}
    >
      {w.creating ? t('pubw.creating') : (finish ?? t('pubw.next'))}
      {!w.creating && <Icon name="arrow" />}
    </Button>
  );
}
