import type { PreviewState } from '../../../shared/records/preview-state.ts';
import { useStore } from '../../common/store.ts';
import { endpoint } from '../state/endpoint.ts';

/** As the person should see it: a restart is one start. Nothing while it is not known yet. */
export const usePreviewStatus = (): PreviewState['status'] | undefined =>
  useStore(endpoint, (now) => (now?.previewRestarting ? 'starting' : now?.preview?.status));
