import type { FolderVerdict } from '../../../shared/records/publishing/publishing.ts';
import { velmora } from '../../ui/bridge.ts';
import { useLoaded } from '../../ui/hooks/use-loaded.ts';

export type FolderScan = FolderVerdict | 'loading' | undefined;

/** What a folder or a staged copy holds. It is only advice: a scan that fails says nothing. */
export function useFolderScan(location?: { path: string } | { token: string }): FolderScan {
  const scan = useLoaded(JSON.stringify(location), async () => location && velmora.folderScan(location));
  return location && scan.state === 'loading' ? 'loading' : scan.value;
}
