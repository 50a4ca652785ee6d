import { useEffect } from 'react';
import { velmora } from '../../../ui/bridge.ts';
import { readStored, storedKeys, writeStored } from '../../../ui/hooks/stored.ts';
import { previewFrame } from '../page/preview-frame.ts';

const keyPrefix = 'tova.pvSnap.';
const previewSnapKey = (projectId: string) => keyPrefix + projectId;

/** How the product looked when it last ran. */
export const storedSnapshot = (projectId: string): string | null => readStored(previewSnapKey(projectId));

/** The pictures of deleted products would fill the storage that the page's settings need too. */
export function keepSnapshotsOf(projects: readonly { id: string }[]): void {
  const kept = new Set(projects.map(({ id }) => previewSnapKey(id)));
  for (const key of storedKeys()) if (key.startsWith(keyPrefix) && !kept.has(key)) writeStored(key, null);
}

function isInSight(frame: HTMLIFrameElement): boolean {
  const { x, y, width, height } = frame.getBoundingClientRect();
  if (width < 80 || height < 80 || document.hidden) return false;
  return document.elementFromPoint(x + width / 2, y + height / 2) === frame;
}

async function savePreviewSnap(projectId: string): Promise<void> {
  const frame = previewFrame();
  if (!frame || !isInSight(frame)) return;
  const { x, y, width, height } = frame.getBoundingClientRect();
  const picture = await velmora.previewSnap(projectId, { x, y, width, height }).catch(() => null);
  // Another product may have taken the place meanwhile.
  if (picture && frame.isConnected) writeStored(previewSnapKey(projectId), picture);
}

export function usePreviewSnapshots(projectId: string): void {
  useEffect(() => {
    const save = () => void savePreviewSnap(projectId);
    const first = setTimeout(save, 5000);
    const later = setInterval(save, 60_000);
    return () => {
      clearTimeout(first);
      clearInterval(later);
    };
  }, [projectId]);
}
