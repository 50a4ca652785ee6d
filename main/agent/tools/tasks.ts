/** The agent's task list, inside the project. */
export const tasksFile = '.velmora/tasks.md';

export interface TaskList {
  title: string;
  items: { done: boolean; text: string }[];
  done: number;
  total: number;
}

export function parseTasks(text: string): TaskList {
  const lines = text.split(/\r?\n/);
  const heading = lines.find((line) => /^#\s/.test(line));
  const items = lines.flatMap((line) => {
    const [, box, rest = ''] = /^\s*- \[([ xX])\](.*)/.exec(line) ?? [];
    return box ? [{ done: box !== ' ', text: rest.trim() }] : [];
  });
  return {
    title: heading?.slice(1).trim() || '任务清单',
    items,
    done: items.filter((item) => item.done).length,
    total: items.length,
  };
}
