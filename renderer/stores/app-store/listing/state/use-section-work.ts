import { useState } from 'react';
import { useAction } from '../../../../ui/hooks/use-action.ts';

/** One piece of work at a time in a section. `run` answers true when it went through, and never fails. */
export function useSectionWork() {
  const [words, setWords] = useState<string>();
  const { run, busy, error } = useAction(async (work: () => Promise<unknown>, says?: string) => {
    setWords(says);
    await work();
    return true;
  });
  return { run, busy, error, says: busy ? words : undefined };
}
