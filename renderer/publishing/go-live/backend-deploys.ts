import { makeJobs } from '../../ui/jobs.ts';

/** Servers going live, wherever that was begun: every screen that tells of one tells the same. */
export const backendDeploys = makeJobs();
