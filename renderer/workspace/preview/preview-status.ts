import type { PreviewState } from '../../../shared/records/preview-state.ts';
import { useStore } from '../../ui/store.ts';
import { chat } from '../state/chat.ts';
import { endpoint } from '../state/endpoint.ts';

/** As the person should see it: a restart is one start. Nothing until the chat's page has told it. */
export function usePreviewStatus(): PreviewState['status'] | undefined {
  const status = useStore(endpoint, (now) => (now?.previewRestarting ? 'starting' : now?.preview?.status));
  const isAsking = useStore(chat, ({ chatLoading }) => chatLoading);
  return status ?? (isAsking ? undefined : 'stopped');
}
