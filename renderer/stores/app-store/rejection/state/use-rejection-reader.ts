import { useRef } from 'react';
import type { ReviewRejection } from '../../../../../shared/bridge/areas/release/app-store.ts';
import { velmora } from '../../../../ui/bridge.ts';
import { useLoaded } from '../../../../ui/hooks/use-loaded.ts';

export interface RejectionReader {
  answer: ReviewRejection | { status: 'loading' } | { status: 'loggingIn' };
  /** With `login` Apple's window may open. */
  read(login: boolean): void;
}

/** Apple's message from App Store Connect. Another `submission` has another one; without an app nothing is read. */
export function useRejectionReader(ascAppId: string | undefined, submission = ''): RejectionReader {
  const withLogin = useRef(false);
  const message = useLoaded(`${ascAppId} ${submission}`, async () => {
    try {
      return ascAppId ? await velmora.appStoreRejection(ascAppId, withLogin.current) : undefined;
    } finally {
      withLogin.current = false;
    }
  });
  function read(login: boolean) {
    withLogin.current = login;
    message.reload();
  }
  if (message.state === 'loading' || (message.state === 'loaded' && message.reloading))
    return { answer: { status: withLogin.current ? 'loggingIn' : 'loading' }, read };
  if (message.error) return { answer: { status: 'error', message: message.error }, read };
  return { answer: message.value ?? { status: 'none' }, read };
}
