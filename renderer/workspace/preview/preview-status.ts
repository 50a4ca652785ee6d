import type { PreviewState } from '../../../shared/records/preview-state.ts';
import { useStore } from '../../ui/store.ts';
import { chat } from '../state/chat.ts';
import { endpoint, shownPreviewStatus } from '../state/endpoint.ts';

/** Nothing until the chat's page has told it. */
export function usePreviewStatus(): PreviewState['status'] | undefined {
  const status = useStore(endpoint, shownPreviewStatus);
  const isAsking = useStore(chat, ({ chatLoading }) => chatLoading);
  return status ?? (isAsking ? undefined : 'stopped');
}
