import { useEffect } from 'react';
import { UserError } from '../../../../common/errors/friendly-error.ts';
import { currentT } from '../../../../common/language/locale.ts';
import { releaseMessages } from '../../../../messages/release/release-messages.ts';

/** A section's edits that are still to be saved; `run` answers whether they now are. */
interface PendingSave {
  disabled: boolean;
  run(): Promise<boolean | undefined>;
}

const pendingSaves = new Set<PendingSave & { projectId: string; title: string }>();

/** Lets a submission save a section's edits first. */
export function usePendingSave(projectId: string, title: string, save: PendingSave | undefined): void {
  useEffect(() => {
    if (!save) return;
    const pending = { ...save, projectId, title };
    pendingSaves.add(pending);
    return () => void pendingSaves.delete(pending);
  });
}

/** Answers whether there were any. Fails, naming the section, when its edits can't be saved. */
export async function savePendingEdits(projectId: string): Promise<boolean> {
  const saves = [...pendingSaves].filter((pending) => pending.projectId === projectId);
  for (const { title, disabled, run } of saves)
    if (disabled || !(await run()))
      throw new UserError(currentT(releaseMessages)('iosr.listing.left', { list: title }));
  return saves.length > 0;
}
