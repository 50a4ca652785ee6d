import { useEffect } from 'react';
import { releaseMessages } from '../../../../messages/release/release-messages.ts';
import { UserError } from '../../../../ui/errors/friendly-error.ts';
import { useLatest } from '../../../../ui/hooks/use-latest.ts';
import { currentT } from '../../../../ui/language/locale.ts';
import { makeStore, nextChange, useStore } from '../../../../ui/store.ts';
import type { Section } from '../rules/listing-sections.ts';

/** A section's edits that are still to be saved; `run` answers whether they now are. */
interface PendingSave {
  /** They are being saved. */
  busy?: boolean;
  disabled: boolean;
  run(): Promise<boolean | undefined>;
}

interface PendingSection extends PendingSave {
  projectId: string;
  title: string;
  section?: Section;
}

const pendingSaves = makeStore<readonly PendingSection[]>([]);

/** Lets a submission save a section's edits first. */
export function usePendingSave(
  projectId: string,
  title: string,
  save: PendingSave | undefined,
  section?: PendingSection['section'],
): void {
  const latest = useLatest(save);
  const { busy, disabled } = save ?? {};
  useEffect(() => {
    if (disabled === undefined) return;
    const run = async () => !latest.current || latest.current.run();
    const pending = { projectId, title, section, busy, disabled, run };
    pendingSaves.set((now) => [...now, pending]);
    return () => pendingSaves.set((now) => now.filter((one) => one !== pending));
  }, [projectId, title, section, busy, disabled, latest]);
}

/** The sections that a submission would save first. */
export const useSavableSections = (projectId: string) =>
  useStore(pendingSaves)
    .filter((pending) => pending.projectId === projectId && (pending.busy || !pending.disabled))
    .map(({ section }) => section);

/** Answers whether there were any. Fails, naming the section, when its edits can't be saved. */
export async function savePendingEdits(projectId: string): Promise<boolean> {
  const left = () => pendingSaves.get().filter((pending) => pending.projectId === projectId);
  const saves = left();
  while (left().some(({ busy }) => busy)) await nextChange(pendingSaves);
  for (const { title, disabled, run } of left())
    if (disabled || !(await run()))
      throw new UserError(currentT(releaseMessages)('iosr.listing.left', { list: title }));
  return saves.length > 0;
}
