import { publishMessages } from '../../../../../shared/messages/publish/publish-messages.ts';
import type { AccessApplicant } from '../../../../release/progress/closed-test.ts';
import { Button, LinkButton } from '../../../../ui/controls/button.tsx';
import { useT } from '../../../../ui/language/locale.ts';
import { Says } from '../../../../ui/signs/sign.tsx';

/** The application for production access, once the closed test has been long enough. */
export function ApplyAccessRow({ apply, onStore }: { apply: AccessApplicant; onStore: () => void }) {
  const t = useT(publishMessages);
  if (apply.sent) {
    const isOurs = apply.sent === 'tova';
    return (
      <Says
        sign={isOurs ? 'working' : 'waiting'}
        title={t(isOurs ? 'focus.h.applyRunning' : 'focus.h.applyWait')}
      >
        <LinkButton onClick={onStore}>{t('focus.h.editApply')}</LinkButton>
      </Says>
    );
  }
  return (
    <Says
      sign="due"
      title={t(apply.self ? 'focus.h.applyAccess' : 'focus.h.applyHolder')}
      note={t('pubb.and.applyHint')}
    >
      <Button look="primary" onClick={onStore}>
        {t('focus.h.goApply')}
      </Button>
    </Says>
  );
}
