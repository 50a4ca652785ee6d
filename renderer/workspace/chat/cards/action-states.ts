import { makeStore, patch, useStore } from '../../../common/store.ts';

export type ActionState = 'confirmed' | 'dismissed';

/** What the person has answered to the proposed steps, by message, for as long as the window lives. */
const actionStates = makeStore<Readonly<Record<string, ActionState>>>({});

export const settleAction = (messageId: string, state: ActionState): void =>
  patch(actionStates, { [messageId]: state });

export const useActionState = (messageId: string): ActionState | undefined =>
  useStore(actionStates, (states) => states[messageId]);
