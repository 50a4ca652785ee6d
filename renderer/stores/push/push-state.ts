import { useEffect } from 'react';
import type { PushKeyState } from '../../../shared/records/publishing/push-key.ts';
import { velmora } from '../../ui/bridge.ts';
import { makeStore, patch, useStore } from '../../ui/store.ts';

/** What each piece of the panel is given. */
export interface PushPiece {
  projectId: string;
  state: PushKeyState;
  onState(state: PushKeyState): void;
}

/** The board can show the panel twice, under its next step and among its folds: both tell the same. */
const states = makeStore<Readonly<Record<string, PushKeyState | undefined>>>({});

export const keepPushState = (projectId: string, state: PushKeyState): void =>
  patch(states, { [projectId]: state });

/** Nothing until it has been read once. */
export function usePushState(projectId: string): PushKeyState | undefined {
  useEffect(() => {
    const before = states.get()[projectId];
    velmora.iosPushState(projectId).then(
      (state) => states.get()[projectId] === before && keepPushState(projectId, state),
      (failure) => console.warn('[push] state not read', failure),
    );
  }, [projectId]);
  return useStore(states, (all) => all[projectId]);
}
