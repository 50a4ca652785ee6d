import type { AuthState } from '../../../shared/bridge/areas/account.ts';
import { makeStore } from '../../ui/store.ts';
import { startState } from './start-state.ts';

export interface SessionState {
  /** Missing until the main process has answered. */
  auth?: AuthState;
  /** The last session ended by itself, and nobody has signed in since. */
  expired: boolean;
}

export const session = makeStore<SessionState>({ auth: startState.auth, expired: false });

export const isSignedIn = ({ auth }: SessionState): boolean => Boolean(auth?.user);

export const signedInUserId = ({ auth }: SessionState): string | undefined => auth?.user?.id;
