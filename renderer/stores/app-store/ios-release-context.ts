import { createContext, useContext } from 'react';
import type { AppStoreState } from '../../../shared/records/publishing/app-store-release.ts';

/** All that a step of the release needs to know of it. */
export interface IosRelease {
  projectId: string;
  /** How the app stands at the App Store. */
  appStore: AppStoreState;
  /** Apple has the listing, so it can only be looked at. */
  locked: boolean;
  /** Nothing can be sent now: the host is busy, or `appStore` may be out of date. */
  held: boolean;
  /** Reads `appStore` anew, after each change. Never fails. */
  reload(): Promise<AppStoreState | undefined>;
}

export const IosReleaseContext = createContext<IosRelease | undefined>(undefined);

export function useIosRelease(): IosRelease {
  const release = useContext(IosReleaseContext);
  if (!release) throw new Error('A step is drawn outside the App Store release');
  return release;
}
