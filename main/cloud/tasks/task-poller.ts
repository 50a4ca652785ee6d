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
  /** Tasks at hand. The cloud gives each out once, so one that is cut off is lost. */
  let unreported = 0;
  let quietUntil = 0;
  let stopTimer: (() => void) | undefined;

  /** Runs a task and reports its result. */
  async function carryOut(id: string, failure: string, work: () => Promise<void>): Promise<void> {
    await work().catch((error: unknown) => log(failure, id, error));
    unreported -= 1;
  }

  /** Builds run one after another; the other tasks side by side, and past the end of the round. */
  async function round(): Promise<number> {
    const { enabled, tasks, localTasks } = await cloud.claimTasks();
    if (enabled === false) {
      quietUntil = now() + cloudTaskTimings.quietMs;
      return 0;
    }
    const taken = tasks.length + (localTasks?.length ?? 0);
    unreported += taken;
    for (const task of tasks) {
      await carryOut(task.id, '[mcp-build] 回报失败', async () =>
        cloud.reportRemoteBuild(task.id, await needs.runBuild(task)),
      );
    }
    for (const task of localTasks ?? []) {
      void carryOut(task.id, '[local-task] 没做成 / 回报失败', async () =>
        cloud.reportLocalTask(task.id, await needs.runLocal(task)),
      );
    }
    return taken;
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
    working: () => unreported > 0,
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
