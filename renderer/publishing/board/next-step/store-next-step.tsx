import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { readyBuildOf } from '../../../../shared/release/store-rows.ts';
import { lastSubmissionOf } from '../../../../shared/release/submissions.ts';
import { sendProductionUpdate } from '../../../release/google-play/production-update.ts';
import { PushKeyOption } from '../../../stores/push/push-key-option.tsx';
import { velmora } from '../../../ui/bridge.ts';
import { useT } from '../../../ui/language/locale.ts';
import { useBoard } from '../board-context.ts';
import { CommitLine } from '../notices/commit-line.tsx';
import { useBoardReviewLogin } from './board-review-login.tsx';
import { NewCodeNote, SharedCodeNote, StaleBuildNote } from './code-notes.tsx';
import type { StepAct } from './next-step.ts';
import { isAboutCheckup, nextStepOf, storePanelOf } from './next-step-of.ts';
import { registerAscApp } from './register-asc-app.ts';
import { StepView } from './step-view.tsx';
import { TesterPanels } from './tester-panels.tsx';

/** The one next thing for the chosen system, with at most one filled button. `bare` where a title stands above. */
export function StoreNextStep({ bare }: { bare?: boolean }) {
  const t = useT(publishMessages);
  const shown = useBoard();
  const { project, board, extras, state, actions, os, canAct, act, playStepsShown } = shown;
  const disabled = !shown.canRelease;
  const status = shown.statuses[os];
  const review = useBoardReviewLogin();
  const facts = {
    board,
    extras,
    os,
    status,
    gate: review.gate,
    androidBelow: playStepsShown,
    checking: state.autoChecking,
  };
  const step = nextStepOf(facts);
  const build = readyBuildOf(board, os);
  const last = lastSubmissionOf(build, extras.subs);
  const acts: Record<StepAct, () => unknown> = {
    reload: actions.load,
    check: actions.check,
    build: () => act({ kind: 'build', target: os }),
    submit: () => build && act({ kind: 'submit', build, track: last?.track }),
    register: () => registerAscApp(shown),
    steps: shown.openPlaySteps,
    publish: async () => {
      if (status.update && (await sendProductionUpdate(project.id, status.update))) await actions.load();
    },
    console: () => velmora.openPlayConsole(status.update?.consoleUrl ?? ''),
  };
  const panel = storePanelOf(facts);
  const stepHasButton = step === 'androidBelow' || Boolean(step.button && !step.button.quiet);
  const plain = stepHasButton || review.isDue || panel === 'testers';
  const note = { facts, disabled, plain, onBuild: acts.build };
  const codeNotes = (
    <>
      <StaleBuildNote {...note} />
      <NewCodeNote {...note} />
    </>
  );
  if (step === 'androidBelow') return codeNotes;
  return (
    <div className="stack airy store-next">
      <div className="stack" role="status">
        {!bare && <p className="remark">{t('pubb.next')}</p>}
        <StepView
          step={step}
          disabled={step.button?.act === 'check' ? !canAct : disabled}
          onAct={(name) => acts[name]()}
          onCheckup={isAboutCheckup(step) ? shown.openCheckup : undefined}
        />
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
