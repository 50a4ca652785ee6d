/*
 * Carries out one build asked for through the cloud. The cloud app is matched to a local project
 * and the platform is checked before the window hears anything, so a request refused there leaves
 * no events. After the start event, the build's outcome is turned into one result that feeds both
 * the end event and the report.
 */
import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { BuildOutcome, RemoteBuildEvent } from '../../../shared/records/publishing/publishing.ts';
import type { RemoteBuildResult, RemoteBuildTask } from '../endpoints/tasks.ts';
import { taskFailure } from './task-failure.ts';

export interface RemoteBuildNeeds {
  findProjectByCloudApp(appId: string): Promise<string | undefined>;
  /** Submits nothing to a store. */
  build(projectId: string, platform: StorePlatform): Promise<BuildOutcome>;
  notify(event: RemoteBuildEvent): void;
}

/** Builds an app because somebody asked for it away from this computer, and lets the window know. */
export async function runCloudBuildTask(
  { findProjectByCloudApp, build, notify }: RemoteBuildNeeds,
  { app_id, platform: target }: RemoteBuildTask,
): Promise<RemoteBuildResult> {
  const projectId = await findProjectByCloudApp(app_id);
  if (!projectId) return { fallback: '本机澄舟里没有这个项目' };
  // The platform comes with the task, so a value this code does not know is answered with an error
  // rather than passed on to `build`.
  if (target !== 'ios' && target !== 'android')
    return taskFailure(`这个版本的澄舟还不会做这件事(${target}),更新澄舟后再试`);
  notify({ projectId, target, phase: 'start' });
  // A rejected build becomes an `{ error }` object here, so the end event is still sent and the
  // caller gets a report instead of an exception.
  const outcome = await build(projectId, target).catch(taskFailure);
  const result = 'error' in outcome ? outcome : resultOf(outcome);
  const finding = 'finding' in outcome ? outcome.finding : undefined;
  const ending = 'error' in result ? { ok: false, error: result.error, finding } : { ok: true };
  notify({ projectId, target, phase: 'end', ...ending });
  return result;
}

function resultOf(outcome: BuildOutcome): { build_id: string } | { error: string } {
  if (outcome.ok) return { build_id: outcome.build.id };
  // Each code needs its own case, as nothing after the switch gives a result.
  switch (outcome.code) {
    case 'android_keystore_missing':
      return { error: '安卓签名密钥还没配好,要在澄舟发布页先上传或生成上传密钥' };
    case 'preflight_failed':
      return taskFailure(`本机试打包没过:${outcome.message}`);
    case 'check_failed':
      return taskFailure(outcome.message);
    case 'sync_failed':
      return taskFailure(`拉仓库最新代码失败:${outcome.message}`);
  }
}
