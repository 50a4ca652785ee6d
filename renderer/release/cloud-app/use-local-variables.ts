import type { CloudAppDetail, LocalVariable } from '../../../shared/records/publishing/cloud-app.ts';
import { velmora } from '../../ui/bridge.ts';
import { useLoaded } from '../../ui/hooks/use-loaded.ts';

/** Read anew whenever the cloud app is. Missing until it is known. */
export const useLocalVariables = (
  projectId: string,
  detail?: CloudAppDetail | null,
): LocalVariable[] | undefined => useLoaded(projectId, () => velmora.cloudEnvLocal(projectId), detail).value;
