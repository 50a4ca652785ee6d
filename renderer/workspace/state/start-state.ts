import { type StartState, startStateId } from '../../../shared/bridge/start-state.ts';

/** What the page knows before it asks; nothing in a plain browser. */
export const startState: Partial<StartState> = JSON.parse(
  globalThis.document?.getElementById(startStateId)?.textContent ?? '{}',
);
