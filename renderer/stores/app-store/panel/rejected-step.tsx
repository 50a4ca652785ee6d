import { rejectedWithNewerBuild, submitBlockers } from '../../../../shared/release/app-store-stage.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { hasBoardOpen } from '../../../release/board/board-acts.ts';
import { openPublishFocus } from '../../../release/board/publish-focus.ts';
import { useT } from '../../../ui/language/locale.ts';
import { confirm } from '../../../ui/modal/confirm.tsx';
import { Failure } from '../../../ui/notices/failure.tsx';
import { cloudWord } from '../../pieces/release-words.ts';
import { useIosRelease } from '../ios-release-context.ts';
import { ReleaseStep } from '../pieces/release-step.tsx';
import { ItemsLeft } from '../rejection/rejection-items.tsx';
import { RejectionPanel } from '../rejection/rejection-panel.tsx';
import { useRejectionChecklist } from '../rejection/use-rejection-checklist.ts';
import { useIosSubmit } from '../submit/use-ios-submit.ts';

/** The review step after Apple's no: why, what to work off, and the way back in. */
export function RejectedStep({ onEdit }: { onEdit(): void }) {
  const t = useT(releaseMessages);
  const { projectId, appStore, held, reload } = useIosRelease();
  const submit = useIosSubmit(projectId, reload);
  const checklist = useRejectionChecklist();
  const { left } = checklist;
  const missing = submitBlockers(appStore.blockers);
  const newer = rejectedWithNewerBuild(appStore);

  const confirmUnfinished = () =>
    confirm({
      title: t('iosr.check.confirmTitle'),
      body: t('iosr.check.confirmBody', {
        items: left.map((id) => t(`iosr.check.${id}`)).join(t('iosr.fix.join')),
      }),
      ok: t('iosr.check.confirmOk'),
    });
  async function resubmit() {
    if (missing.length === 0) {
      if (left.length === 0 || (await confirmUnfinished())) submit.go(appStore, t('as.resubmit'));
    } else if (missing.every((field) => field === 'contact') && hasBoardOpen(projectId))
      openPublishFocus(projectId, 'settings');
    else onEdit();
  }

  return (
    <ReleaseStep
      desc={
        newer ? t('iosr.review.rejectedNew', { old: newer.old, v: newer.next }) : t('iosr.review.rejected')
      }
      missing={missing.map((field) => cloudWord(t, 'iosr.field', field))}
      standing={
        <>
          {!submit.busy && <ItemsLeft left={left.length} />}
          <span role="status">{submit.busy}</span>
          <Failure error={submit.error} />
        </>
      }
      next={{
        label: left.length > 0 ? t('iosr.check.leftBtn', { n: left.length }) : t('as.resubmit'),
        quiet: left.length > 0,
        busy: Boolean(submit.busy),
        disabled: held,
        run: resubmit,
      }}
    >
      {submit.confirmUI}
      <RejectionPanel checklist={checklist} />
    </ReleaseStep>
  );
}
