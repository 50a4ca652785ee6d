import { useState } from 'react';
import type {
  AppStoreExtras,
  AppStoreState,
} from '../../../../../shared/records/publishing/app-store-release.ts';
import { type ExtrasChange, saveAppStoreExtras } from '../../../../release/draft/release-draft.ts';
import { useLatest } from '../../../../ui/hooks/use-latest.ts';
import { useIosRelease } from '../../ios-release-context.ts';

/** The state's extras, and how to save them. A save's answer counts until the state has been read again. */
export function useExtras() {
  const { projectId, appStore } = useIosRelease();
  const [newer, setNewer] = useState<{ extras: AppStoreExtras; over: AppStoreState }>();
  const latest = useLatest(appStore);
  async function save(change: ExtrasChange): Promise<AppStoreExtras> {
    const extras = await saveAppStoreExtras(projectId, change);
    setNewer({ extras, over: latest.current });
    return extras;
  }
  return [newer?.over === appStore ? newer.extras : appStore.extras, save] as const;
}
