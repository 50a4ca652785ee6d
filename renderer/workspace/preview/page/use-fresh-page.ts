import { useEffect, useRef } from 'react';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { useStore } from '../../../common/store.ts';
import { type ChatState, chat } from '../../state/chat.ts';
import { endpoint } from '../../state/endpoint.ts';
import { navigatePreview } from '../preview-actions.ts';

/** The last version of the project's files that its chat tells of. */
function newestVersion({ messages }: ChatState, projectId: string): string | undefined {
  const own = messages.filter(({ endpointId = projectId }) => endpointId === projectId);
  return own.flatMap((one) => (one.role === 'user' ? [] : (one.sha ?? []))).at(-1);
}

/** Another one after each turn that has changed something, and after a rollback or a pull. */
export const useNewestVersion = (projectId: string) => useStore(chat, (now) => newestVersion(now, projectId));

/** A plain website has no server that tells its page of a change: it is loaded again after each that a turn has made. */
export function useFreshPage({ id, external }: ProjectRecord): void {
  const version = useNewestVersion(id);
  const shown = useRef(version);
  const isPlain = external?.devScript === null;
  useEffect(() => {
    if (version === shown.current) return;
    shown.current = version;
    if (isPlain) navigatePreview(endpoint.get()?.framePath ?? '/');
  }, [version, isPlain]);
}
