import { useEffect, useState } from 'react';
import { type PictureFacts, pngFacts } from '../../../../shared/png-facts.ts';
import { velmora } from '../../../ui/bridge.ts';
import { readLaunchConfig } from '../../../workspace/preview/launch/launch-config.ts';
import { type IconIssue, iconIssues } from './icon-issues.ts';

interface AppIconInfo {
  url: string | null;
  issues: IconIssue[];
}

const noIcon: AppIconInfo = { url: null, issues: ['missing'] };

async function measure(image: Blob): Promise<PictureFacts> {
  const bitmap = await createImageBitmap(image).catch(() => null);
  const facts = { w: bitmap?.width ?? 0, h: bitmap?.height ?? 0, hasAlpha: false };
  bitmap?.close();
  return facts;
}

/** Many an alpha channel hides nothing, and the build leaves it out. */
async function isSeeThrough(image: Blob): Promise<boolean> {
  const side = 1024;
  const bitmap = await createImageBitmap(image, { resizeWidth: side, resizeHeight: side });
  const context = new OffscreenCanvas(side, side).getContext('2d');
  context?.drawImage(bitmap, 0, 0);
  bitmap.close();
  const pixels = context?.getImageData(0, 0, side, side).data;
  return pixels?.some((value, at) => at % 4 === 3 && value < 255) ?? true;
}

async function readAppIcon(projectId: string, root?: string): Promise<AppIconInfo> {
  const appJson = (await velmora.launchFiles(projectId, [], root))?.appJson;
  const path = readLaunchConfig(appJson, '', 'ios').icon;
  const image = path && (await velmora.launchFiles(projectId, [path], root))?.images[path];
  if (!image) return noIcon;
  const blob = new Blob([image.data], { type: image.mime });
  const facts = pngFacts(image.data) ?? (await measure(blob));
  const hasAlpha = facts.hasAlpha && (await isSeeThrough(blob));
  return { url: URL.createObjectURL(blob), issues: iconIssues({ ...facts, hasAlpha }, image.isDefault) };
}

function release({ url }: AppIconInfo): void {
  if (url) URL.revokeObjectURL(url);
}

/** null until it has been read; read anew when `refreshKey` changes. */
export function useAppIconCheck(projectId: string, refreshKey: unknown, root?: string) {
  const [info, setInfo] = useState<AppIconInfo | null>(null);
  const [reloads, setReloads] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: key and count say that the files may have changed
  useEffect(() => {
    let isWanted = true;
    void readAppIcon(projectId, root)
      .catch(() => noIcon)
      .then((read) => (isWanted ? setInfo(read) : release(read)));
    return () => {
      isWanted = false;
    };
  }, [projectId, root, refreshKey, reloads]);
  useEffect(() => (info ? () => release(info) : undefined), [info]);
  return { info, reload: () => setReloads((count) => count + 1) };
}
