import type {
  RenamePlan,
  RenameStepName,
  RenameStepResult,
  TextChange,
} from '../../../shared/bridge/areas/release/rename.ts';

export type RenameStep = RenameStepName | 'product' | 'code';

export interface RenameStepState {
  s: 'run' | 'ok' | 'skip' | 'warn' | 'fail';
  /** What the step answered. */
  r?: RenameStepResult;
  err?: string;
}

/** One rename: the names, what the person chose to change, and how far each step has come. */
export interface RenameJob {
  from: string[];
  /** The new name in the stores, and the one on the home screen. */
  store: string;
  short: string;
  play: boolean;
  privacy: boolean;
  code: boolean;
  changes: TextChange[];
  st: Partial<Record<RenameStep, RenameStepState>>;
}

export function newRenameJob(oldNames: readonly string[], store: string, short: string): RenameJob {
  const from = [...new Set(oldNames.map((name) => name.trim()).filter(Boolean))];
  return { from, store, short, play: true, privacy: true, code: true, changes: [], st: {} };
}

const allSteps = ['apple', 'texts', 'play', 'privacy', 'product', 'code'] as const;

export const renameSteps = (job: RenameJob): RenameStep[] =>
  allSteps.filter((step) => (step === 'play' || step === 'privacy' || step === 'code' ? job[step] : true));

const isRenameStepSettled = (state?: RenameStepState): boolean =>
  state?.s === 'ok' || state?.s === 'skip' || state?.s === 'warn';

/** A name that Apple refuses stops all; Google Play is written from the store texts, so it needs them. */
export function nextRenameStep(job: RenameJob): RenameStep | undefined {
  const { st } = job;
  if (st.apple?.s === 'fail') return undefined;
  const hasTexts = st.texts?.s !== 'fail' && st.texts?.s !== 'skip';
  return renameSteps(job).find(
    (step) => !isRenameStepSettled(st[step]) && st[step]?.s !== 'fail' && (step !== 'play' || hasTexts),
  );
}

/** Google Play goes with the texts, when those were skipped. */
export const renameStepState = ({ st }: RenameJob, step: RenameStep): RenameStepState | undefined =>
  step === 'play' && st.texts?.s === 'skip' ? { s: 'skip' } : st[step];

export const isRenameDone = (job: RenameJob): boolean =>
  renameSteps(job).every((step) => isRenameStepSettled(renameStepState(job, step)));

export const someRenameStep = (job: RenameJob | undefined, is: RenameStepState['s']): boolean =>
  Object.values(job?.st ?? {}).some(({ s }) => s === is);

export const canSkipRenameStep = (step: RenameStep, job: RenameJob): boolean =>
  step !== 'apple' && job.st[step]?.s === 'fail';

export const isRenamePlanReady = (plan?: RenamePlan): plan is RenamePlan => Boolean(plan && !plan.blocked);
