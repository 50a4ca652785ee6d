import type { ReleaseTask } from '../../../../shared/records/publishing/release-workflow.ts';
import { dotted, type ReleaseT } from '../../pieces/release-words.ts';
import { measureWait, nudgeAfterHours } from '../rules/release-tasks.ts';

/** Who has to confirm a task, and for how long it has waited. */
export function approvalWaitText(
  t: ReleaseT,
  { createdAt, notified }: Partial<Pick<ReleaseTask, 'createdAt' | 'notified'>>,
  { self, name }: { self: boolean; name?: string },
  now = Date.now(),
): string {
  if (self) return t('release.wait.self');
  const wait = measureWait(createdAt, now);
  const long = wait?.unit === 'day' || (wait?.unit === 'hour' && wait.n >= nudgeAfterHours);
  return dotted(
    name ? t('release.wait.whoNamed', { name }) : t('release.wait.who'),
    wait &&
      (wait.unit === 'now'
        ? t('release.wait.justNow')
        : t('release.wait.for', { time: t(`release.wait.${wait.unit}`, { n: wait.n }) })),
    notified ? long && t('release.wait.nudge') : t('release.wait.unsent'),
  );
}
