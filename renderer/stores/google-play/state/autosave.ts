import type { Store } from '../../../ui/store.ts';
import type { WizardState } from './wizard-state.ts';

const pauseMs = 1500;
const retryMs = 15_000;

/** What saving by itself waits on; empty while there is nothing to save, or it must not be saved. */
const awaited = ({ dirty, saving, autoFilling, remote, testerText, draft }: WizardState) =>
  dirty && !saving && !autoFilling && !remote ? `${testerText}|${draft?.markets.test}` : '';

/**
 * Saves a moment after an edit. Only the testers and their countries put that moment off, since each change of
 * them undoes work in Google Play. It needs no view, so it goes on when the panel has been closed.
 */
export function startAutosave(store: Store<WizardState>, save: () => Promise<void>): () => Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let waitsOn = '';

  function plan(ms: number) {
    clearTimeout(timer);
    timer = waitsOn ? setTimeout(run, ms) : undefined;
  }

  async function run() {
    clearTimeout(timer);
    timer = undefined;
    const before = store.get().draft;
    await save();
    const { saveFailed, draft } = store.get();
    if (saveFailed) plan(retryMs);
    else if (draft !== before) plan(pauseMs);
  }

  let edited = store.get().draft;
  store.subscribe(() => {
    const now = store.get();
    const restarts = awaited(now) !== waitsOn || (now.draft !== edited && timer === undefined);
    [waitsOn, edited] = [awaited(now), now.draft];
    if (restarts) plan(pauseMs);
  });

  return async () => {
    if (waitsOn) await run();
  };
}
