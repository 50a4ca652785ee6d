import { useEffect, useState } from 'react';
import type { AuthState } from '../../shared/bridge/account.ts';
import { velmora } from '../common/bridge.ts';
import { noteAuthChange } from './session-expiry.ts';

export interface SignIn {
  /** Missing until the main process has answered. */
  auth?: AuthState;
  /** The last session ended by itself, and nobody has signed in since. */
  expired: boolean;
}

/** Who is signed in, now and after every change. For the root of the window alone. */
export function useAuth(): SignIn {
  const [signIn, setSignIn] = useState<SignIn>({ expired: false });
  useEffect(() => {
    let outdated = false;
    const take = (auth: AuthState) => {
      outdated = true;
      const ended = noteAuthChange(auth);
      setSignIn((now) => ({ auth, expired: ended || (now.expired && !auth.user) }));
    };
    const stop = velmora.onAuthChanged(take);
    velmora.authState().then((auth) => {
      if (!outdated) take(auth);
    });
    return () => {
      outdated = true;
      stop();
    };
  }, []);
  return signIn;
}
