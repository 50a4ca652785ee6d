import type { AuthState } from '../../shared/bridge/areas/account.ts';

let signedIn = false;
let leftByChoice = false;

/** Call it just before the person signs out, so that nobody tells them their session had ended. */
export function markUserLogout(): void {
  leftByChoice = true;
}

/** Takes note of every new state; true when the session ended without being asked to. */
export function noteAuthChange({ user }: Pick<AuthState, 'user'>): boolean {
  const ended = signedIn && !user;
  const expired = ended && !leftByChoice;
  signedIn = Boolean(user);
  if (!user) leftByChoice = false;
  return expired;
}
