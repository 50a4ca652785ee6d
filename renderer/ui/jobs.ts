import { friendlyError } from './errors/friendly-error.ts';
import { makeStore, patch, useStore } from './store.ts';

export type Job = { state: 'running' } | { state: 'done' } | { state: 'failed'; error: string };

/** One kind of long work, once at a time for each project. It goes on when its view closes, and a new view finds it. */
export function makeJobs() {
  const jobs = makeStore<Readonly<Record<string, Job | undefined>>>({});
  const isRunning = (projectId: string) => jobs.get()[projectId]?.state === 'running';
  return {
    /** Does nothing while the project's job runs. */
    async run(projectId: string, work: () => Promise<unknown>): Promise<void> {
      if (isRunning(projectId)) return;
      patch(jobs, { [projectId]: { state: 'running' } });
      try {
        await work();
        patch(jobs, { [projectId]: { state: 'done' } });
      } catch (failure) {
        patch(jobs, { [projectId]: { state: 'failed', error: friendlyError(failure) } });
      }
    },
    /** Drops an outcome that has been seen. */
    forget(projectId: string): void {
      if (!isRunning(projectId)) patch(jobs, { [projectId]: undefined });
    },
    useJob: (projectId: string): Job | undefined => useStore(jobs, (all) => all[projectId]),
  };
}
