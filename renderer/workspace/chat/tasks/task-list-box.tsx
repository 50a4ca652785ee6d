/*
 * Shows a task list as a bar with its progress, which a click unfolds into the single tasks. The
 * counts and texts come from the list passed in; only whether it is open is kept here, so the box
 * starts folded each time it is mounted. Dismissing is left to the caller, who has to stop drawing
 * the box.
 */
import './task-list-box.css';
import { useState } from 'react';
import { isAllDone, type TaskList } from '../../../../shared/records/task-list.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { IconButton } from '../../../ui/controls/button.tsx';
import { classes } from '../../../ui/controls/classes.ts';
import { Caret, Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';

/** How far the agent has come with its plan; unfolds into the plan. */
export function TaskListBox({ list, onDismiss }: { list: TaskList; onDismiss: () => void }) {
  const t = useT(workspaceMessages);
  const [open, setOpen] = useState(false);
  // The translated title stands in only where the list has none (undefined); an empty title would
  // stay empty.
  const { title = t('tasks.title'), items, done, total } = list;
  const allDone = isAllDone(list);
  // Folded, 3 of 7 reads "3/7"; unfolded, it is put in words. Once all is done, neither is used
  // and a fixed text takes its place.
  const count = open ? t('tasks.done', { done, total }) : `${done}/${total}`;
  // The bar gets its width from `--done`: 3 of 7 gives 43%. A total of 0 short-circuits to "0%",
  // where the division would give NaN.
  return (
    <section className={classes('tasks-box', open && 'open', allDone && 'done')}>
      <header>
        <button type="button" title={title} aria-expanded={open} onClick={() => setOpen(!open)}>
          {allDone ? <Icon name="tick" /> : <Caret open={open} />}
          <b className="cut">{title}</b>
          <small>{allDone ? t('tasks.allDone') : count}</small>
          <i className="tasks-bar" style={{ '--done': `${total && Math.round((done / total) * 100)}%` }} />
        </button>
        <IconButton icon="x" size="small" title={t('tasks.dismiss')} onClick={onDismiss} />
      </header>
      {open && (
        <ul>
          {items.map((item, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: tasks have no names, and two may read alike
            <li key={place} className={classes(item.done && 'done')}>
              {item.done ? <Icon name="tick" /> : <i className="tide" />}
              {item.text}
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}
