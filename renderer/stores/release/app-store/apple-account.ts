import { type ChangeEvent, useEffect, useState } from 'react';
import { fieldOf } from '../../../../shared/as-object.ts';
import type { AppleBindState } from '../../../../shared/bridge/areas/release/app-store.ts';
import type { StoreCredential } from '../../../../shared/records/publishing/store-account.ts';
import type { StoreAccountChoice } from '../../../../shared/records/publishing/submission.ts';
import { velmora } from '../../../common/bridge.ts';
import { readStored } from '../../../common/hooks/stored.ts';

export const appleBindSteps = ['login', 'keygen', 'team', 'ask', 'binding'] as const;

/** -1 while no binding runs. */
export function appleBindStepIndex(step: AppleBindState['step']): number {
  const steps: readonly string[] = appleBindSteps;
  return steps.indexOf(step);
}

export function useAppleBindState(): AppleBindState {
  const [state, setState] = useState<AppleBindState>({ step: 'idle' });
  useEffect(() => {
    let awaited = true;
    velmora.appleBindState().then(
      (answer) => awaited && setState(answer),
      () => {}, // the next step is pushed anyway
    );
    const stop = velmora.onAppleBindState((pushed) => {
      awaited = false;
      setState(pushed);
    });
    return () => {
      awaited = false;
      stop();
    };
  }, []);
  return state;
}

export function storeAccountChoice(
  own: StoreCredential | undefined,
  shared: StoreCredential | undefined,
): StoreAccountChoice | undefined {
  if (own && !(own.prefer_shared && shared)) return 'own';
  return shared && 'shared';
}

/** When they can't be read, the list in hand stays. */
export const refreshStoreCreds = (set: (credentials: StoreCredential[]) => void): Promise<void> =>
  velmora.storeCredList().then(set, () => {});

export const enrolmentKey = 'tova-apple-enroll';

/** How far the person is with joining Apple's developer programme. */
export interface Enrolment {
  done: string[];
  submitted?: boolean;
}

export function loadEnrolment(): Enrolment {
  try {
    const stored: unknown = JSON.parse(readStored(enrolmentKey) ?? 'null');
    const done = fieldOf(stored, 'done');
    if (!Array.isArray(done)) return { done: [] };
    return {
      done: done.filter((step) => typeof step === 'string'),
      submitted: fieldOf(stored, 'submitted') === true,
    };
  } catch {
    return { done: [] };
  }
}

export async function readFileBase64({ target }: ChangeEvent<HTMLInputElement>): Promise<string | undefined> {
  const file = target.files?.[0];
  if (!file) return undefined;
  const bytes = new Uint8Array(await file.arrayBuffer());
  return btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));
}
