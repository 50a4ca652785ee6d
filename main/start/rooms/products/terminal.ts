import type { RunningTurns } from '../../../agent/chat/running-turns.ts';
import { makeHandOff } from '../../../terminal/hand-off.ts';
import { registerClaudeCodeIpc } from '../../../terminal/operations.ts';
import type { House } from '../../shell.ts';
import type { OpenedProjects } from './projects.ts';

export function offerTerminal(
  { application, registry }: House,
  { projects }: OpenedProjects,
  turns: RunningTurns,
): void {
  registerClaudeCodeIpc({
    handle: registry.registerHandler,
    handOff: makeHandOff(application.folders.home),
    findProject: (id) => projects.get(id),
    isBusy: turns.isBusy,
  });
}
