/*
 * Decides whether the task list of the selected endpoint is shown at all. Tasks derives a key from
 * the project and the Markdown, and CurrentTasks parses the text and hides it when that key was
 * dismissed or the chat has long been quiet. A finished list dismisses itself after a short stay,
 * by the same way as a click.
 */
import { useEffect, useMemo } from 'react';
import { isAllDone, parseTaskList } from '../../../../shared/records/task-list.ts';
import { useStore } from '../../../ui/store.ts';
import { useShownMessages } from '../../conversation/shown-messages.ts';
import { dismissedTasks, dismissTasks, taskKey } from '../../conversation/tasks.ts';
import { useEndpoint } from '../../state/endpoint.ts';
import { useBusy } from '../../state/turns.ts';
import { TaskListBox } from './task-list-box.tsx';

const staleAfterMs = 86_400_000;
const finishedStaysMs = 10_000;

/** The selected endpoint's task list, for as long as it is of interest. */
export function Tasks() {
  const projectId = useEndpoint('projectId');
  const markdown = useEndpoint('tasksMarkdown');
  return projectId && markdown ? (
    <CurrentTasks id={taskKey(projectId, markdown)} markdown={markdown} />
  ) : null;
}

function CurrentTasks({ id, markdown }: { id: string; markdown: string }) {
  const list = useMemo(() => parseTaskList(markdown), [markdown]);
  const dismissed = useStore(dismissedTasks, (keys) => keys.includes(id));
  const busy = useBusy();
  const newest = useShownMessages().at(-1);
  // The timer starts anew if the list or its key changes, and is cleared on unmounting, so a
  // finished list that gains an open task within the 10 seconds is not dismissed.
  useEffect(() => {
    if (!isAllDone(list) || dismissed) return;
    const timer = setTimeout(() => dismissTasks(id), finishedStaysMs);
    return () => clearTimeout(timer);
  }, [id, list, dismissed]);

  // Judged only when something draws this anew; no timer waits for the 24 hours to pass. A running
  // turn or a chat without messages keeps the list in view.
  const isStale = !busy && newest !== undefined && Date.now() - Date.parse(newest.createdAt) >= staleAfterMs;
  return dismissed || isStale ? null : <TaskListBox list={list} onDismiss={() => dismissTasks(id)} />;
}
