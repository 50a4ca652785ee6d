import { useEffect, useRef } from 'react';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { useStore } from '../../../common/store.ts';
import { type ChatState, chat, type ProductMessage } from '../../state/chat.ts';
import { endpoint } from '../../state/endpoint.ts';
import { navigatePreview } from '../preview-actions.ts';

/** The last version of the project's files that its chat tells of. */
function newestVersion({ messages }: ChatState, projectId: string): string | undefined {
  const shaOf = (one: ProductMessage) => (one.role === 'user' ? undefined : one.sha);
  const newest = messages.findLast((one) => shaOf(one) && (one.endpointId ?? projectId) === projectId);
  return newest && shaOf(newest);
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
