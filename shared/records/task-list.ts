/** The agent's task list, inside the project. */
export const tasksFile = '.velmora/tasks.md';

export interface TaskList {
  title?: string;
  items: readonly { done: boolean; text: string }[];
  done: number;
  total: number;
}

export function parseTaskList(markdown: string): TaskList {
  const lines = markdown.split(/\r?\n/);
  const heading = lines.find((line) => /^#\s/.test(line));
  const items = lines.flatMap((line) => {
    const [, mark, text = ''] = /^\s*- \[([ xX])\](.*)/.exec(line) ?? [];
    return mark ? [{ done: mark !== ' ', text: text.trim() }] : [];
  });
  const done = items.filter((item) => item.done).length;
  return {
    title: heading?.slice(1).trim() || undefined,
    items,
    done,
    total: items.length,
  };
}

export const isAllDone = ({ done, total }: TaskList): boolean => total > 0 && done === total;
