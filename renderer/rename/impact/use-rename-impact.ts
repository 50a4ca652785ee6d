import type { RenameCodeScan, RenamePlan } from '../../../shared/bridge/areas/release/rename.ts';
import { velmora } from '../../ui/bridge.ts';
import { usePolling } from '../../ui/hooks/time/use-polling.ts';
import { useLoaded } from '../../ui/hooks/use-loaded.ts';
import type { RenameJob } from '../job/rename-job.ts';

const withdrawingMs = 15_000;

const namesKeyOf = ({ store, short, from }: RenameJob) => [store, short, ...from].join('|');

/** What the new names would change in the app's code. */
export const useRenameCode = (projectId: string, job: RenameJob) =>
  useLoaded<RenameCodeScan>(namesKeyOf(job), () => velmora.renameCode(requestOf(projectId, job)));

/** What they would change in the stores; read again while a version is being withdrawn. */
export function useRenamePlan(projectId: string, job: RenameJob) {
  const plan = useLoaded<RenamePlan>(namesKeyOf(job), () => velmora.renamePlan(requestOf(projectId, job)));
  usePolling(plan.reload, withdrawingMs, plan.value?.blocked === 'withdrawing');
  return plan;
}

const requestOf = (projectId: string, { from, store, short }: RenameJob) => ({
  projectId,
  from,
  store,
  short,
});
