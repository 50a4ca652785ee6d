import type { RunningTurns } from '../../../agent/chat/running-turns.ts';
import { makeHandOff } from '../../../terminal/hand-off.ts';
import { registerClaudeCodeIpc } from '../../../terminal/operations.ts';
import type { House } from '../../shell.ts';
import type { Products } from './open-projects.ts';

/** Hands a product over to an agent in the person's own terminal. */
export function offerTerminal(
  { application, registry }: House,
  { products: { projects }, turns }: { products: Products; turns: RunningTurns },
): void {
  registerClaudeCodeIpc({
    handle: registry.registerHandler,
    handOff: makeHandOff(application.folders.home),
    findProject: (id) => projects.get(id),
    isBusy: turns.isBusy,
  });
}
