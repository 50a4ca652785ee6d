import { velmora } from '../../ui/bridge.ts';
import { useLoaded } from '../../ui/hooks/use-loaded.ts';

/** Whether this computer has the terminal agent; false until that is known. */
export const useClaudeCodeAvail = (): boolean =>
  useLoaded('terminal', () => velmora.claudeCodeAvail()).value === true;
