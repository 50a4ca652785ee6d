import { useCallback, useEffect, useState } from 'react';
import type { OnboardingFlags } from '../../shared/bridge/app.ts';
import { velmora } from '../common/bridge.ts';

/** What a new person has been shown already; missing until the main process has answered. */
export function useOnboarding() {
  const [flags, setFlags] = useState<OnboardingFlags>();
  useEffect(() => {
    velmora.onboardingGet().then(setFlags);
    return velmora.onOnboardingReplay(() => setFlags({ welcomed: false, hints: {} }));
  }, []);
  const markWelcomed = useCallback(() => {
    setFlags((now) => now && { ...now, welcomed: true });
    velmora.onboardingSet({ welcomed: true }).then(setFlags);
  }, []);
  return { flags, markWelcomed };
}
