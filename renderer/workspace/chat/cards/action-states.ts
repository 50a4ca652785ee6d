import { readStoredList, writeStored } from '../../../ui/hooks/stored.ts';
import { makeStore, useStore } from '../../../ui/store.ts';

const states = ['confirmed', 'dismissed'] as const;
export type ActionState = (typeof states)[number];

const storedKey = 'tova.answeredActions';
const mostKept = 200;

/** What the person has answered to the proposed steps. A step that was begun is not offered again at the next start. */
const answers = makeStore<readonly string[]>(readStoredList(storedKey));
const answerOf = (messageId: string, state: ActionState) => `${state} ${messageId}`;

export function settleAction(messageId: string, state: ActionState): void {
  answers.set((now) => [...now, answerOf(messageId, state)].slice(-mostKept));
  writeStored(storedKey, JSON.stringify(answers.get()));
}

export const actionStateOf = (messageId: string): ActionState | undefined =>
  states.find((state) => answers.get().includes(answerOf(messageId, state)));

export const useActionState = (messageId: string): ActionState | undefined =>
  useStore(answers, () => actionStateOf(messageId));
