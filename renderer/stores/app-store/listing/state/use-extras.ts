import { useState } from 'react';
import type {
  AppStoreExtras,
  AppStoreState,
} from '../../../../../shared/records/publishing/app-store-release.ts';
import { type ExtrasChange, saveAppStoreExtras } from '../../../../release/draft/release-draft.ts';
import { useLatest } from '../../../../ui/hooks/use-latest.ts';

/** The state's extras, and how to save them. A save's answer counts until the state has been read again. */
export function useExtras(projectId: string, s: AppStoreState) {
  const [newer, setNewer] = useState<{ extras: AppStoreExtras; over: AppStoreState }>();
  const state = useLatest(s);
  async function save(change: ExtrasChange): Promise<AppStoreExtras> {
    const extras = await saveAppStoreExtras(projectId, change);
    setNewer({ extras, over: state.current });
    return extras;
  }
  return [newer?.over === s ? newer.extras : s.extras, save] as const;
}
