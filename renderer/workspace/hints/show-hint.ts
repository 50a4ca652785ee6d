import { velmora } from '../../ui/bridge.ts';
import { patch, watch } from '../../ui/store.ts';
import { application, type HintId } from '../state/application.ts';
import { liveTurn } from '../state/live-turn.ts';

function isUnseen(id: HintId): boolean {
  const { onboarding } = application.get();
  return onboarding !== undefined && !onboarding.hints[id];
}

/** Shows a coach hint as soon as there is a place for it, unless the person has had it. */
export function showHint(id: HintId): void {
  if (isUnseen(id)) patch(application, { hint: id });
}

export async function markSeen(id: HintId): Promise<void> {
  patch(application, { onboarding: await velmora.onboardingSet({ hints: { [id]: true } }) });
}

/** Gives the hint's anchor time to be drawn. Answers how to call it off. */
export function showHintAfter(id: HintId, delayMs: number, stillFits = () => true): () => void {
  const timer = isUnseen(id) ? setTimeout(() => stillFits() && showHint(id), delayMs) : undefined;
  return () => clearTimeout(timer);
}

const longTurnMs = 30_000;

/** Who has waited for a while learns that they need not. Answers how to stop. */
export function watchLongTurns(): () => void {
  let callOff = () => {};
  const stop = watch(
    liveTurn,
    (turn) => turn?.startedAt,
    (startedAt) => {
      callOff();
      if (startedAt !== undefined) callOff = showHintAfter('queue', startedAt + longTurnMs - Date.now());
      // It may still wait for a place, and nobody waits any more.
      else if (application.get().hint === 'queue') patch(application, { hint: undefined });
    },
  );
  return () => {
    callOff();
    stop();
  };
}
