import { useState } from 'react';
import type { InspirationCard, InspirationResult } from '../../../shared/bridge/areas/cloud.ts';
import type { EndpointMode } from '../../../shared/records/project.ts';
import { velmora } from '../../ui/bridge.ts';
import { friendlyError } from '../../ui/errors/friendly-error.ts';
import { makeStore, useStore } from '../../ui/store.ts';

export type InspirationState =
  | { status: 'idle' }
  | { status: 'loading'; idea: string }
  /** `selected`: the names of the ticked cards. */
  | { status: 'done'; idea: string; result: InspirationResult; selected: readonly string[] }
  | { status: 'error'; idea: string; message: string };

const idle: InspirationState = { status: 'idle' };

/** One search for similar products, and what the person has ticked in it. */
export function makeInspiration() {
  const state = makeStore<InspirationState>(idle);
  return {
    state,
    /** An answer that comes after a reset or a newer search is dropped. */
    async find(idea: string, mode: EndpointMode): Promise<void> {
      const loading: InspirationState = { status: 'loading', idea };
      state.set(loading);
      const outcome = await search(idea, mode);
      if (state.get() === loading) state.set(outcome);
    },
    toggle(name: string): void {
      const now = state.get();
      if (now.status !== 'done') return;
      const others = now.selected.filter((other) => other !== name);
      state.set({ ...now, selected: now.selected.includes(name) ? others : [...others, name] });
    },
    picked(): InspirationCard[] {
      const now = state.get();
      return now.status === 'done' ? now.result.cards.filter(({ name }) => now.selected.includes(name)) : [];
    },
    reset: (): void => state.set(idle),
  };
}

async function search(idea: string, mode: EndpointMode): Promise<InspirationState> {
  try {
    const result = await velmora.inspire(idea, mode);
    return { status: 'done', idea, result, selected: result.cards.slice(0, 3).map(({ name }) => name) };
  } catch (failure) {
    return { status: 'error', idea, message: friendlyError(failure) };
  }
}

/** A search that lives as long as its screen. */
export function useInspiration() {
  const [{ state, ...actions }] = useState(makeInspiration);
  return { inspire: useStore(state), ...actions };
}
