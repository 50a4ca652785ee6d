import { useEffect, useState } from 'react';
import type { TestersAdded, TestflightTester } from '../../../../shared/bridge/areas/release/app-store.ts';
import { makeFormEdits } from '../../../release/draft/form-edits.ts';
import { velmora } from '../../../ui/bridge.ts';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useLatest } from '../../../ui/hooks/use-latest.ts';

/** Addresses that were typed and not yet added, by project: they outlive the row they were typed in. */
const typed = makeFormEdits<{ text: string }>({ name: 'testers', texts: ['text'] });

/** An app's testers, read once `wanted`. `testers` is missing until they are known. Key its user by the project. */
export function useTesters(projectId: string, wanted: boolean, onChange?: () => void) {
  const [testers, setTesters] = useState<TestflightTester[]>();
  const [added, setAdded] = useState<TestersAdded>();
  const input = typed.useKept(projectId).text ?? '';
  const latestInput = useLatest(input);
  const setInput = (text: string) => typed.keep(projectId, text ? { text } : {});

  const read = useAction(async () => {
    setTesters(undefined);
    const answer = await velmora.tfTesters(projectId);
    // A change that has ended meanwhile brought a newer list.
    setTesters((newer) => newer ?? answer.testers);
    if (answer.suggest && !latestInput.current) setInput(answer.suggest);
  });
  useEffect(() => {
    if (wanted) read.run();
  }, [wanted, read.run]);

  const changed = (list: TestflightTester[]) => {
    setTesters(list);
    onChange?.();
  };
  const adding = useAction(async () => {
    const answer = await velmora.tfTestersAdd(projectId, input);
    setAdded(answer);
    setInput(answer.bad.join('\n')); // they stay, to be put right
    changed(answer.testers);
  });
  const removing = useAction(async (email: string) =>
    changed(await velmora.tfTestersRemove(projectId, email)),
  );
  function clearNotes() {
    setAdded(undefined);
    adding.clearError();
    removing.clearError();
  }

  return {
    testers,
    readError: testers ? '' : read.error,
    refresh: () => read.run(),
    input,
    setInput,
    added,
    adding: adding.busy,
    busy: adding.busy || removing.busy,
    error: adding.error || removing.error,
    add() {
      clearNotes();
      adding.run();
    },
    remove(email: string) {
      clearNotes();
      removing.run(email);
    },
  };
}
