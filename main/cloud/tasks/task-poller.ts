import { every } from '../../../common/waiting/sleep.ts';
import type { CloudClient } from '../client.ts';
import type { LocalTask, LocalTaskResult, RemoteBuildResult, RemoteBuildTask } from '../endpoints/tasks.ts';

export const cloudTaskTimings = { pollMs: 20_000, quietMs: 30 * 60_000 };

export interface TaskPollerNeeds {
  cloud: Pick<CloudClient, 'claimTasks' | 'reportRemoteBuild' | 'reportLocalTask'>;
  signedIn(): boolean;
  /** Both answer their failures. */
  runBuild(task: RemoteBuildTask): Promise<RemoteBuildResult>;
  runLocal(task: LocalTask): Promise<LocalTaskResult>;
  log?(...words: unknown[]): void;
  now?(): number;
}

/** Fetches the work that waits in the cloud for this computer, does it and reports back. */
export function createTaskPoller(needs: TaskPollerNeeds) {
  const { cloud, log = console.warn, now = Date.now } = needs;
  let running = false;
  let quietUntil = 0;
  let stopTimer: (() => void) | undefined;

  /** Builds run one after another; the other tasks side by side, and past the end of the round. */
  async function round(): Promise<number> {
    const { enabled, tasks, localTasks } = await cloud.claimTasks();
    if (enabled === false) {
      quietUntil = now() + cloudTaskTimings.quietMs;
      return 0;
    }
    for (const task of tasks) {
      await cloud
        .reportRemoteBuild(task.id, await needs.runBuild(task))
        .catch((error: unknown) => log('[mcp-build] 回报失败', task.id, error));
    }
    for (const task of localTasks ?? []) {
      void needs
        .runLocal(task)
        .then((result) => cloud.reportLocalTask(task.id, result))
        .catch((error: unknown) => log('[local-task] 没做成 / 回报失败', task.id, error));
    }
    return tasks.length + (localTasks?.length ?? 0);
  }

  /** Answers the number of tasks taken. */
  async function tick(): Promise<number> {
    if (running || !needs.signedIn() || now() < quietUntil) return 0;
    running = true;
    try {
      return await round();
    } catch (error) {
      log('[mcp-build] 这一轮没领成', error);
      return 0;
    } finally {
      running = false;
    }
  }

  return {
    tick,
    start() {
      if (stopTimer) return;
      stopTimer = every(cloudTaskTimings.pollMs, () => void tick());
      void tick();
    },
    stop() {
      stopTimer?.();
      stopTimer = undefined;
    },
  };
}
