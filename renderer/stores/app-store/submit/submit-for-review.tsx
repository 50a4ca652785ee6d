import type { AppStoreState } from '../../../../shared/records/publishing/app-store-release.ts';
import { submitBlockers } from '../../../../shared/release/app-store-stage.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { hasBoardOpen, sendBoardAct } from '../../../release/board/board-acts.ts';
import { velmora } from '../../../ui/bridge.ts';
import { UserError } from '../../../ui/errors/friendly-error.ts';
import { currentT } from '../../../ui/language/locale.ts';
import type { Ask, ConfirmBox } from '../../../ui/modal/confirm.tsx';
import { cloudWord } from '../../pieces/release-words.ts';
import { savePendingEdits } from '../listing/state/pending-saves.ts';
import { buildLabel } from '../rules/builds.ts';
import { wasSubmitted } from '../rules/steps.ts';
import { preSubmitAct } from './pre-submit-issues.ts';
import { PreSubmitReport } from './pre-submit-report.tsx';
import { type PreSubmitFindings, runPreSubmitChecks } from './run-pre-submit-checks.ts';

export type SubmitPhase = 'checking' | 'asking' | 'privacy' | 'sending';

export interface Submitting {
  projectId: string;
  /** Of the button that was pressed. */
  label: string;
  ask: Ask;
  onPhase(phase: SubmitPhase): void;
  reload(): Promise<AppStoreState | undefined>;
}

const t = () => currentT(releaseMessages);

/** Saves what was typed, checks, asks, has App Privacy filled in and submits. A no to either question ends it quietly. */
export async function submitForReview(shown: AppStoreState, run: Submitting): Promise<void> {
  const { projectId, ask, onPhase } = run;
  const given = ((await savePendingEdits(projectId)) && (await run.reload())) || shown;
  refuseUnready(given);
  onPhase('checking');
  const findings = await runPreSubmitChecks(projectId, {
    fixTitle: t()('iosr.play.fixTitle'),
    declared: wasSubmitted(given.stage),
  });
  // The checks take a while, and the question has to name the build that is chosen now.
  const state = await velmora.appStoreState(projectId).catch(() => given);
  onPhase('asking');
  if (!(await ask(submitQuestion(state, findings, run)))) return;
  try {
    if (!(await fillPrivacy(state, run))) return;
    onPhase('sending');
    await velmora.appStoreAction(projectId, 'submit');
  } finally {
    await run.reload();
  }
}

function refuseUnready({ isOwner, blockers }: AppStoreState): void {
  if (!isOwner) throw new UserError(t()('iosr.go.ownerOnly'));
  const missing = submitBlockers(blockers).map((field) => cloudWord(t(), 'iosr.field', field));
  if (missing.length > 0)
    throw new UserError(t()('iosr.go.missing', { items: missing.join(t()('iosr.fix.join')) }));
}

function submitQuestion(
  { build }: AppStoreState,
  findings: PreSubmitFindings,
  { projectId, label }: Submitting,
): ConfirmBox {
  const blocking = findings.issues.some(({ block }) => block);
  const act = hasBoardOpen(projectId) ? preSubmitAct(findings.issues) : undefined;
  const submitText = t()('as.submitConfirm', { build: build ? buildLabel(build) : '' });
  return {
    title: blocking ? t()('iosr.pre.title') : label,
    body: <PreSubmitReport {...findings} submitText={submitText} />,
    ok: blocking ? t()('iosr.pre.anyway') : label,
    wide: true,
    extra: act && { label: t()(`iosr.pre.${act.kind}Btn`), run: () => sendBoardAct(projectId, act) },
    extraPrimary: blocking,
  };
}

/** Answers whether the submission may go on. */
async function fillPrivacy(state: AppStoreState, { projectId, ask, onPhase }: Submitting): Promise<boolean> {
  const { privacyDone, privacyByRunner, sharedAccount, ascAppId, privacy } = state;
  if (privacyDone || (privacyByRunner ?? sharedAccount) || !ascAppId) return true;
  onPhase('privacy');
  const answer = await velmora.appStorePrivacy(projectId, ascAppId, privacy.hash);
  if (answer.auto) return true;
  const { failure } = answer;
  const whyByHand =
    failure &&
    t()('as.privacyAutoFailed', {
      n: failure.tries,
      step: t()(`as.privacyStep.${failure.step}`),
      why: t()(`as.privacyWhy.${failure.reason}`),
    });
  const body = [whyByHand, t()('as.privacyConfirm')].filter(Boolean).join('\n\n');
  if (!(await ask({ title: t()('as.privacyTitle'), body, ok: t()('as.privacyDoneBtn') }))) return false;
  await velmora.appStorePrivacy(projectId, ascAppId, privacy.hash, true);
  return true;
}
