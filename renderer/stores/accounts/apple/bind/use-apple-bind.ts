import { useEffect, useState } from 'react';
import type { AppleBindState } from '../../../../../shared/bridge/areas/release/app-store.ts';
import { velmora } from '../../../../ui/bridge.ts';
import { useAction } from '../../../../ui/hooks/use-action.ts';
import type { OnCredentials } from '../../credential-controls.tsx';
import { isBindOutdated } from './bind-rules.ts';

const idle: AppleBindState = { step: 'idle' };

/** Follows the one bind of the main process, whoever started it. */
function useAppleBindState() {
  const [known, setKnown] = useState<{ state: AppleBindState; isNews: boolean }>();
  useEffect(() => {
    velmora.appleBindState().then(
      (state) => setKnown((pushed) => pushed ?? { state, isNews: false }),
      () => {}, // a running bind tells its next step anyway
    );
    return velmora.onAppleBindState((state) => setKnown({ state, isNews: true }));
  }, []);
  return {
    state: known?.state ?? idle,
    isNews: known?.isNews ?? false,
    markOld: () => setKnown((now) => now && { ...now, isNews: false }),
  };
}

/** The bind as far as it still holds; its end brings the new list of accounts. */
export function useAppleBind(hasOwn: boolean, onCredentials: OnCredentials) {
  const { state, isNews, markOld } = useAppleBindState();
  const [listedAfter, setListedAfter] = useState<AppleBindState>();
  const refresh = useAction(async () => {
    onCredentials(await velmora.storeCredList());
    setListedAfter(state);
  });
  useEffect(() => {
    if (state.step === 'done') refresh.run();
  }, [state, refresh.run]);
  const outdated = isBindOutdated(state, { hasOwn, isNews, listed: listedAfter === state });
  return { bind: outdated ? idle : state, refresh, markOld };
}
