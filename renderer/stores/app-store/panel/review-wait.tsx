import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { SpinnerLine } from '../../../ui/controls/tide.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { dateTimeInText } from '../../../ui/labels/dates.ts';
import { useT } from '../../../ui/language/locale.ts';
import { confirm } from '../../../ui/modal/confirm.tsx';
import { Failure } from '../../../ui/notices/failure.tsx';
import { dotted } from '../../pieces/release-words.ts';
import { useIosRelease } from '../ios-release-context.ts';
import { ReleaseStep } from '../pieces/release-step.tsx';
import { approvedStages } from '../rules/steps.ts';
import { StoreTurn } from './store-turn.tsx';

/** The review step, unless Apple has said no. */
export function ReviewWait() {
  const t = useT(releaseMessages);
  const { stage, submittedAt, versionString } = useIosRelease().appStore;
  const submitted = (submittedAt || versionString) && (
    <p className="remark">
      {dotted(
        submittedAt && t('iosr.review.submittedAt', { when: dateTimeInText(submittedAt) }),
        versionString && t('as.version', { v: versionString }),
      )}
    </p>
  );
  if (approvedStages.includes(stage))
    return <ReleaseStep desc={t(`as.stage.${stage}`)}>{submitted}</ReleaseStep>;
  if (stage !== 'submitted' && stage !== 'in_review') return <ReleaseStep desc={t('iosr.review.later')} />;
  return (
    <StoreTurn
      sign="waiting"
      title={t('as.stage.in_review')}
      text={t('iosr.review.wait')}
      boat={{ sail: 0.5 }}
    >
      {submitted}
      <IosWithdrawButton />
    </StoreTurn>
  );
}

function IosWithdrawButton() {
  const t = useT(releaseMessages);
  const { projectId, appStore, held, reload } = useIosRelease();
  const title = t('iosr.withdraw.btn');
  const withdraw = useAction(() => velmora.appStoreAction(projectId, 'withdraw').finally(reload));
  async function ask() {
    if (await confirm({ title, ok: title, body: t('iosr.withdraw.confirm'), danger: true })) withdraw.run();
  }
  return (
    <>
      <div className="acts" role="status">
        {appStore.withdrawing || withdraw.busy ? (
          <SpinnerLine>{t('iosr.withdraw.ing')}</SpinnerLine>
        ) : (
          appStore.canWithdraw && (
            <LinkButton look="danger" disabled={held} onClick={ask}>
              {title}
            </LinkButton>
          )
        )}
      </div>
      <Failure error={withdraw.error} />
    </>
  );
}
