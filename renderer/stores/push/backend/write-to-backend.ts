import type { PushBackendRequest } from '../../../../shared/records/publishing/push-key.ts';
import { velmora } from '../../../ui/bridge.ts';
import { whilePending } from '../while-pending.ts';

export type BackendFields = Omit<PushBackendRequest, 'projectId'>;

/** The fields travel once: asking how it stands must not send a token or begin anew. */
export const writeToBackend = (projectId: string, fields: BackendFields, isShown: () => boolean) =>
  whilePending((isFirst) => velmora.iosPushBackend({ projectId, ...(isFirst && fields) }), isShown);
