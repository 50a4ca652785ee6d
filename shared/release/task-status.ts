import type { PlayCreationTask, ReleaseTask } from '../records/publishing/release-workflow.ts';

/** The holder of the store account has agreed to the task, and it is being done. */
export const isBeingDone = (status: (PlayCreationTask | ReleaseTask)['status'] | undefined): boolean =>
  status === 'confirmed' || status === 'running';
