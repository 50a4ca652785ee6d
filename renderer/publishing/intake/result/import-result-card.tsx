import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { Chip } from '../../../ui/controls/choices.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { ErrorNotice } from '../../../ui/notices/notice.tsx';
import { SigningQuestions } from '../../signing/signing-questions.tsx';
import { publishTargetOrder, targetBlockReason } from '../import-targets.ts';
import { stackLabel } from '../stack-label.ts';
import { WizardButton } from '../wizard-button.tsx';
import type { FoundProps } from './found-props.ts';
import { NameField } from './name-field.tsx';
import { StoreAccountPills } from './store-account-pills.tsx';

/** All that the start page asks once the product is read. */
export function ImportResultCard({ wizard, candidate, loggedIn }: FoundProps & { loggedIn: boolean }) {
  const t = useT(publishMessages);
  const { targets } = wizard;
  const toPrepare = [
    ...(['ios', 'android'] as const).filter((os) => targets.includes(os)),
    ...(targets.includes('web') && !loggedIn ? (['login'] as const) : []),
  ];
  return (
    <fieldset className="import-sheet" disabled={wizard.busy}>
      <dl className="import-facts">
        <dt>{t('start.pub.product')}</dt>
        <dd>
          <NameField wizard={wizard} />
          <span className="muted">{stackLabel(candidate, t)}</span>
        </dd>
        <dt>{t('start.pub.can')}</dt>
        <dd>
          <TargetSwitches wizard={wizard} candidate={candidate} />
        </dd>
        <dt>{t('start.pub.check')}</dt>
        <dd className="muted">{t('start.pub.checkLater')}</dd>
        {toPrepare.length > 0 && (
          <>
            <dt>{t('start.pub.prepTitle')}</dt>
            <dd>
              <ol className="numbered">
                {toPrepare.map((need) => (
                  <li key={need}>{t(`start.pub.prep.${need}`)}</li>
                ))}
              </ol>
            </dd>
          </>
        )}
        <StoreAccountPills targets={targets} loggedIn={loggedIn} />
      </dl>
      {targets.includes('android') && (
        <SigningQuestions answers={wizard.signing} onChange={wizard.setSigning} />
      )}
      <ErrorNotice error={wizard.err} />
      <footer>
        <Button onClick={wizard.prev}>{t('pubw.prev')}</Button>
        <small>{t(wizard.beforeFinish ?? 'start.pub.nameHint')}</small>
        <WizardButton wizard={wizard} finish={t('start.pub.enter')} />
      </footer>
    </fieldset>
  );
}

function TargetSwitches({ wizard, candidate }: FoundProps) {
  const t = useT(publishMessages);
  return publishTargetOrder.map((target) => {
    const block = targetBlockReason(candidate, target);
    const on = wizard.targets.includes(target);
    return (
      <Chip
        key={target}
        on={on}
        disabled={Boolean(block)}
        title={block && t(`pubw.block.${block}`)}
        onClick={() => wizard.toggle(target)}
      >
        {t(`pubb.row.${target}`)} ·{' '}
        {t(block ? 'start.pub.cannot' : on ? `start.pub.ok.${target}` : 'start.pub.skip')}
      </Chip>
    );
  });
}
