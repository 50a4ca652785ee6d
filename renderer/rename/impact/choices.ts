import type { RenameCodeScan, RenamePlan } from '../../../shared/bridge/areas/release/rename.ts';
import type { RenameJob } from '../job/rename-job.ts';

/** A name that only Apple knows the app by is an old one too. */
export function withAppleName(job: RenameJob, { apple }: RenamePlan): RenameJob {
  const name = apple.name?.trim();
  if (!name || [job.store, job.short, ...job.from].includes(name)) return job;
  return { ...job, from: [...job.from, name] };
}

/** The job as it starts: all that plan and scan offer, but for the rows that were unticked. */
export function chosenJob(
  job: RenameJob,
  plan: RenamePlan,
  code: RenameCodeScan | undefined,
  unticked: ReadonlySet<string>,
): RenameJob {
  const changes = plan.changes.filter(({ key }) => !unticked.has(key));
  return {
    ...job,
    changes,
    play: plan.play && !unticked.has('play'),
    privacy: changes.some(({ key }) => key === 'privacy'),
    code: Boolean(code?.edits.length) && !unticked.has('code'),
  };
}
