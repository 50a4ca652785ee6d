import type { RenameRequest } from '../../../shared/bridge/areas/release/rename.ts';
import { inSaveQueue } from '../../release/draft/release-draft.ts';
import { velmora } from '../../ui/bridge.ts';
import { friendlyError } from '../../ui/errors/friendly-error.ts';
import { begunRenameJob, saveRenameJob } from './kept-jobs.ts';
import {
  nextRenameStep,
  type RenameJob,
  type RenameStep,
  type RenameStepState,
  someRenameStep,
} from './rename-job.ts';

async function runRenameStep(step: RenameStep, request: RenameRequest): Promise<RenameStepState> {
  if (step === 'code') {
    await velmora.renameApply(request);
    return { s: 'ok' };
  }
  if (step === 'product') {
    await velmora.renameProject(request.projectId, request.store, true);
    const failed = await velmora.renameMemory(request);
    return failed.length > 0 ? { s: 'warn', r: { failed } } : { s: 'ok' };
  }
  // A save of the listing that is under way would put the old texts back.
  const r = await inSaveQueue(request.projectId, () => velmora.renameStep(request, step));
  if (r.skipped) return { s: 'skip' };
  return { s: r.failed?.length ? 'warn' : 'ok', r };
}

function withState(projectId: string, job: RenameJob, step: RenameStep, state: RenameStepState): RenameJob {
  const changed = { ...job, st: { ...job.st, [step]: state } };
  saveRenameJob(projectId, changed);
  return changed;
}

/** The code is only changed once the person has seen the edits and asks for it. */
function nextUnasked(job: RenameJob): RenameStep | undefined {
  const step = nextRenameStep(job);
  return step === 'code' ? undefined : step;
}

const isRunning = (projectId: string) => someRenameStep(begunRenameJob(projectId), 'run');

/** Runs the open steps one by one, keeping the job after each. Does nothing while the project's rename runs. */
export async function runRename(projectId: string, begun: RenameJob, start?: RenameStep): Promise<void> {
  if (isRunning(projectId)) return;
  const { from, store, short, changes } = begun;
  let job = begun;
  for (let step = start ?? nextUnasked(job); step; step = nextUnasked(job)) {
    job = withState(projectId, job, step, { s: 'run' });
    const state = await runRenameStep(step, { projectId, from, store, short, changes }).catch(
      (failure): RenameStepState => ({ s: 'fail', err: friendlyError(failure) }),
    );
    job = withState(projectId, job, step, state);
  }
}

export async function skipRenameStep(projectId: string, job: RenameJob, step: RenameStep): Promise<void> {
  if (!isRunning(projectId)) await runRename(projectId, withState(projectId, job, step, { s: 'skip' }));
}
