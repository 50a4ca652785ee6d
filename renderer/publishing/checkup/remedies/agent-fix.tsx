import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { fixRequestOf } from '../../../release/board/board-acts.ts';
import { velmora } from '../../../ui/bridge.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import type { Remedy, RemedyProps } from '../remedy.ts';
import { useHowTo } from './how-to.tsx';

/** For every item without a remedy of its own: by hand, or by the agent. */
export function useAgentFix(props: RemedyProps): Remedy {
  const { item, disabled, onFix } = props;
  const t = useT(publishMessages);
  const howTo = useHowTo(item);
  const hasFailed = item.status === 'fail';
  return {
    actions: hasFailed && item.fix && (
      <>
        {howTo.link}
        {item.fix.aiFixable && (
          <LinkButton disabled={disabled} onClick={() => onFix(fixRequestOf(item))}>
            {t('pubb.fixTova')}
          </LinkButton>
        )}
      </>
    ),
    panel: (
      <>
        {item.id === 'ios.accountDeletion' && (hasFailed || item.waived) && (
          <AccountsManagedToggle {...props} />
        )}
        {hasFailed && howTo.text}
      </>
    ),
  };
}

function AccountsManagedToggle({ item: { waived }, projectId, disabled, onDone }: RemedyProps) {
  const t = useT(publishMessages);
  const toggle = useAction(async () => {
    await velmora.publishSetAccountsManaged(projectId, !waived);
    onDone();
  });
  return (
    <>
      <small>
        {!waived && `${t('pubb.acctManaged.ask')} `}
        <LinkButton disabled={disabled || toggle.busy} onClick={() => toggle.run()}>
          {t(waived ? 'pubb.acctManaged.undo' : 'pubb.acctManaged.set')}
        </LinkButton>
      </small>
      <Failure error={toggle.error} />
    </>
  );
}
