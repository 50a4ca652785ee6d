import { velmora } from '../../common/bridge.ts';
import { useLoaded } from '../../common/hooks/use-loaded.ts';

/** Whether this computer has the terminal agent; false until that is known. */
export const useClaudeCodeAvail = (): boolean =>
  useLoaded('terminal', () => velmora.claudeCodeAvail()).value === true;
