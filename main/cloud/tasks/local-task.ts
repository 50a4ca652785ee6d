import type { CheckResult } from '../../../shared/records/publishing/publish-board.ts';
import type { LocalTask, LocalTaskResult } from '../endpoints/tasks.ts';
import { runStoreShotsTask, type StoreShotsNeeds } from './store-shots.ts';
import { summarizeCheck } from './summarize-check.ts';
import { taskFailure } from './task-failure.ts';

export interface LocalTaskNeeds extends StoreShotsNeeds {
  findProjectByCloudApp(appId: string): Promise<string | undefined>;
  /** Always runs afresh. */
  check(projectId: string): Promise<CheckResult>;
}

/** Work that needs a product's code. A failure is part of the answer. */
export async function runLocalTask(needs: LocalTaskNeeds, task: LocalTask): Promise<LocalTaskResult> {
  try {
    const projectId = await needs.findProjectByCloudApp(task.app_id);
    if (!projectId) return { error: '这台电脑的澄舟里没有这个项目(要在装着这个项目的电脑上做)' };
    if (task.kind === 'store_shots') return await runStoreShotsTask(needs, projectId, task.payload ?? {});
    if (task.kind === 'preflight_check') return { result: summarizeCheck(await needs.check(projectId)) };
    return taskFailure(`这个版本的澄舟还不会做这件事(${task.kind}),更新澄舟后再试`);
  } catch (error) {
    return taskFailure(error);
  }
}
