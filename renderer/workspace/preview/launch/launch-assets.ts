import { useEffect, useState } from 'react';
import { velmora } from '../../../ui/bridge.ts';
import { launchAssetPaths } from './launch-config.ts';
import type { LaunchAssets } from './launch-model.ts';

/** What can't be read counts as missing. Whoever asks releases the answer with `revokeAssetUrls`. */
async function loadLaunchAssets(projectId: string): Promise<LaunchAssets> {
  const read = (paths: string[]) => velmora.launchFiles(projectId, paths).catch(() => null);
  const appJson = (await read([]))?.appJson ?? null;
  const paths = launchAssetPaths(appJson);
  const images = Object.entries((paths.length > 0 && (await read(paths))?.images) || {});
  return {
    appJson,
    urls: new Map(
      images.map(([path, { data, mime }]) => [path, URL.createObjectURL(new Blob([data], { type: mime }))]),
    ),
    defaults: images.filter(([, { isDefault }]) => isDefault).map(([path]) => path),
  };
}

function revokeAssetUrls({ urls }: LaunchAssets): void {
  for (const url of urls.values()) URL.revokeObjectURL(url);
}

/** Read anew when `refreshKey` or `replay` changes; the answer names the replay that it was read for. */
export function useLaunchAssets(projectId: string, refreshKey: unknown, replay: number) {
  const [loaded, setLoaded] = useState<{ assets: LaunchAssets; replay: number }>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key says that the files may have changed
  useEffect(() => {
    let isWanted = true;
    void loadLaunchAssets(projectId).then((assets) =>
      isWanted ? setLoaded({ assets, replay }) : revokeAssetUrls(assets),
    );
    return () => {
      isWanted = false;
    };
  }, [projectId, refreshKey, replay]);
  useEffect(() => loaded && (() => revokeAssetUrls(loaded.assets)), [loaded]);
  return loaded;
}
