import { LaunchIcon } from '../../workspace/preview/launch/drawing/launch-icon.tsx';
import { useLaunchAssets } from '../../workspace/preview/launch/launch-assets.ts';
import { buildLaunchModel } from '../../workspace/preview/launch/launch-model.ts';

/** The icon as both home screens show it; read anew when `stamp` changes. */
export function FixIconPreview({ projectId, stamp }: { projectId: string; stamp: string }) {
  const assets = useLaunchAssets(projectId, stamp, 0)?.assets;
  if (!assets?.appJson) return null;
  return (
    <div className="pubb-iconpreview" aria-hidden="true">
      {(['ios', 'android'] as const).map((os) => (
        <LaunchIcon key={os} icon={buildLaunchModel(assets, '', os).icon} skin={os} size={56} />
      ))}
    </div>
  );
}
