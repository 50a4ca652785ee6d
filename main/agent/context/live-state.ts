import { parseTaskList } from '../../../shared/records/task-list.ts';
import { type CloudStatus, cloudStatusLine } from './cloud-status.ts';

const noTasks = '任务清单:无';

function tasksLine(text: string): string {
  if (!text.trim()) return noTasks;
  const { done, total } = parseTaskList(text);
  return `任务清单(.velmora/tasks.md,${done}/${total} 已完成;先接着没完成的做,做完更新):\n${text.trim()}`;
}

/** What the model was last told about being online and about its tasks. */
export class LiveState {
  #lastCloud?: string;
  #lastTasks = noTasks;
  #epoch = -1;

  /** Everything at the beginning of an epoch, afterwards what has changed. */
  note(state: { tasks: string; cloud?: CloudStatus }, epoch: number, firstTurn: boolean): string {
    if (firstTurn || epoch !== this.#epoch) {
      this.#lastCloud = undefined;
      this.#lastTasks = noTasks;
    }
    const cloud = state.cloud && cloudStatusLine(state.cloud);
    const tasks = tasksLine(state.tasks);
    const lines = [cloud !== this.#lastCloud && cloud, tasks !== this.#lastTasks && tasks].filter(Boolean);
    this.#lastCloud = cloud ?? this.#lastCloud;
    this.#lastTasks = tasks;
    this.#epoch = epoch;
    if (lines.length === 0) return '';
    return `【澄舟当前状态】(平台提供,以此为准;和之前的不一致时以这里为准)\n${lines.join('\n')}`;
  }
}
