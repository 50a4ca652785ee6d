import type { CloudSubmission } from '../../../../shared/records/publishing/cloud-app.ts';
import type { ReleaseWorkflow } from '../../../../shared/records/publishing/release-workflow.ts';
import { closedTestFigures } from '../../../../shared/release/closed-test.ts';
import { nextOfBuild } from '../../../../shared/release/next-thing.ts';
import type { OsPublishStatus } from '../../../../shared/release/os-status.ts';
import { remedyFor } from '../../../ui/errors/release-errors.ts';
import { afterRefusal, type NextStep, rebuild, type StepButton } from './next-step.ts';

const openSteps: StepButton = { label: 'pubb.and.go', act: 'steps' };
const apply: StepButton = { label: 'focus.h.goApply', act: 'steps' };
const editApply: StepButton = { label: 'focus.h.editApply', act: 'steps', quiet: true };
const progress: StepButton = { label: 'focus.h.progress', act: 'steps', quiet: true };

/** How a ready Android build gets into Google Play. */
export function androidStep(
  status: OsPublishStatus,
  release: ReleaseWorkflow | undefined,
  last: CloudSubmission | undefined,
): NextStep {
  const { is } = nextOfBuild(status);
  const { step, update, updateBlocked, tooFew } = status;
  const values = { v: update?.version ?? updateBlocked };
  switch (is) {
    case 'uploading':
      return { mark: 'working', says: 'pubb.nextUploading' };
    case 'playCreating':
      return { mark: 'working', says: 'focus.h.playCreating' };
    case 'refused':
      return {
        mark: 'failed',
        says: 'pubb.nextSubmitFailed',
        storeError: last?.error,
        button: afterRefusal(last?.error),
      };
    case 'applyAccess':
    case 'applyHolder':
      return { mark: 'due', says: `focus.h.${is}`, hint: 'pubb.and.applyHint', button: apply };
    case 'applyRunning':
      return { mark: 'working', says: 'focus.h.applyRunning', button: editApply };
    case 'applyWait':
      return { mark: 'waiting', says: 'focus.h.applyWait', button: editApply };
    case 'applyReview':
      return { mark: 'waiting', says: 'focus.h.applyReview', button: progress };
    case 'tooFewTesters':
      return {
        says: 'focus.h.tooFewTesters',
        hint: 'focus.h.tooFewTestersText',
        values: { ...tooFew },
        button: openSteps,
      };
    case 'andUpdateManual':
      return {
        mark: 'due',
        says: 'focus.h.andUpdateManual',
        hint: 'focus.h.andUpdateManualText',
        values,
        button: update?.consoleUrl ? { label: 'focus.h.openPlay', act: 'console' } : undefined,
      };
    case 'andUpdateSent':
      return {
        mark: 'waiting',
        says: 'focus.h.andUpdateSent',
        hint: 'focus.h.andUpdateSentText',
        values,
      };
    case 'andUpdateFailed': {
      const failed = { mark: 'failed', says: 'focus.h.andUpdateFailed', values } as const;
      const remedy = remedyFor(update?.failed ?? '');
      const resend: StepButton = { label: 'pubb.resubmit', act: 'publish' };
      const buttons =
        remedy === 'rebuild' ? { button: rebuild } : { button: remedy && resend, second: rebuild };
      return { ...failed, storeError: update?.failed, ...buttons };
    }
    case 'andUpdate':
      return {
        says: 'focus.h.relUpdate',
        hint: 'focus.h.andUpdateText',
        values,
        button: { label: 'focus.h.relUpdateBtn', act: 'publish' },
      };
    case 'andInternalOnly':
      return {
        says: 'focus.h.andInternalOnly',
        hint: 'focus.h.andInternalOnlyText',
        values,
        button: rebuild,
      };
    case 'waitDays':
    case 'next':
      return setUpStep(step, release);
    default:
      return { mark: 'passed', says: 'pubb.and.allDone', hint: 'focus.h.andLiveText' };
  }
}

function setUpStep(step: OsPublishStatus['step'], release: ReleaseWorkflow | undefined): NextStep {
  const figures = release && closedTestFigures(release);
  const { days = 0, needDays, people = 0, needPeople } = figures ?? {};
  const values = { n: needPeople, days, needDays, people, needPeople };
  if (step === 'testDays')
    return { mark: 'waiting', says: 'pubb.and.testDays', hint: 'pubb.and.testDaysHint', values };
  const known = step === 'listing' || step === 'testers' || step === 'test' || step === 'live';
  const due = known ? step : 'playApp';
  return { says: `pubb.and.${due}`, hint: `pubb.and.${due}Hint`, values, button: openSteps };
}
