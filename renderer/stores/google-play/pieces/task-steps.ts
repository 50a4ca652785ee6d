import type { ReleaseTask } from '../../../../shared/records/publishing/release-workflow.ts';
import type { Step } from '../../../ui/lists/steps.tsx';

const states: Record<ReleaseTask['status'], [Step['state'], Step['state'], Step['state']]> = {
  pending: ['now', 'todo', 'todo'],
  confirmed: ['done', 'now', 'todo'],
  running: ['done', 'now', 'todo'],
  verified: ['done', 'done', 'done'],
  failed: ['done', 'fail', 'todo'],
};

/** The way of every task: handed in, confirmed by the account's holder, carried out, read back. */
export function taskSteps(
  { status }: Pick<ReleaseTask, 'status'>,
  [handedIn, confirmed, carriedOut, readBack]: [string, string, string, string],
  notes: Partial<Record<ReleaseTask['status'], string>>,
): Step[] {
  const [holder, work, end] = states[status];
  const noteOf = (state: Step['state']) => (state === 'now' ? notes[status] : undefined);
  return [
    { label: handedIn, state: 'done' },
    { label: confirmed, state: holder, note: noteOf(holder), still: true },
    { label: carriedOut, state: work, note: noteOf(work) },
    { label: readBack, state: end },
  ];
}
