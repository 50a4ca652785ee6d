import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { PushKeyOption } from '../../../stores/push/push-key-option.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { useBoard } from '../board-context.ts';
import { isFocusLayout } from '../board-layout.ts';
import { CommitLine } from '../notices/commit-line.tsx';
import type { ActRunner } from '../now/act-buttons.tsx';
import { useBoardReviewLogin } from './board-review-login.tsx';
import { NewCodeNote, SharedCodeNote, StaleBuildNote } from './code-notes.tsx';
import { nextStepOf, storePanelOf } from './next-step-of.ts';
import { StepView } from './step-view.tsx';
import { TesterPanels } from './tester-panels.tsx';

/** The one next thing for the chosen system, with at most one filled button. `bare` where a title stands above. */
export function StoreNextStep({ bare, ...acts }: ActRunner & { bare?: boolean }) {
  const t = useT(publishMessages);
  const { project, board, extras, state, actions, os, canRelease, statuses } = useBoard();
  const review = useBoardReviewLogin();
  const facts = { board, extras, status: statuses[os], gate: review.gate, checking: state.autoChecking };
  const step = nextStepOf(facts, t);
  const panel = storePanelOf(board, extras, os);
  const stepHasButton = step === 'androidBelow' || step.primary !== undefined;
  const plain = stepHasButton || review.isDue || panel === 'testers';
  const note = { facts, disabled: !canRelease, plain, onBuild: () => acts.run('build') };
  const codeNotes = (
    <>
      <StaleBuildNote {...note} />
      <NewCodeNote {...note} />
    </>
  );
  if (step === 'androidBelow') return codeNotes;
  // Where all lies open, nothing has to lead to the checkup.
  const others = step.others?.filter(({ act }) => act !== 'checkup' || isFocusLayout(board));
  return (
    <div className="stack airy">
      <div className="stack" role="status">
        {!bare && <p className="remark">{t('pubb.next')}</p>}
        <StepView step={{ ...step, others }} {...acts} />
      </div>
      {review.isDue && review.card}
      {panel === 'install' && (
        <PushKeyOption
          projectId={project.id}
          push={extras.push}
          teamId={extras.lock?.teamId}
          onChange={actions.load}
        />
      )}
      {panel && <TesterPanels panel={panel} />}
      {codeNotes}
      {board.latest && Boolean(board.newCommits) && (
        <CommitLine label={t('pubb.latestAt')} commit={board.latest} />
      )}
      <SharedCodeNote {...note} />
    </div>
  );
}
