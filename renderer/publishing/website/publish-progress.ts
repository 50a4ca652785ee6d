import type { Translate } from '../../../shared/messages/translate.ts';
import type { CloudDeployment } from '../../../shared/records/publishing/cloud-app.ts';
import type { PublishEvent } from '../../../shared/records/publishing/publishing.ts';
import { sentShare } from '../pieces/upload-size.ts';

type Phase = PublishEvent['phase'];
export type PublishProgress = Pick<PublishEvent, 'phase' | 'files' | 'bytes' | 'sent' | 'error'>;

const publishPhaseKeys = {
  packing: 'publish.packing',
  uploading: 'publish.uploading',
  queued: 'publish.queued',
  building: 'publish.building',
  ready: 'publish.live',
  failed: 'publish.failed',
  canceled: 'common.canceled',
} as const;

/** A phase that a newer cloud has made up is shown as it came. */
export const phaseLabel = (t: Translate<(typeof publishPhaseKeys)[Phase]>, phase: Phase): string =>
  phase in publishPhaseKeys ? t(publishPhaseKeys[phase]) : phase;

export const hasEnded = (phase: Phase): boolean =>
  phase === 'ready' || phase === 'failed' || phase === 'canceled';

/** How a deployment ended; nothing for one that hasn't. */
export const outcomeOf = (deployment: CloudDeployment | undefined): PublishProgress | undefined =>
  deployment && hasEnded(deployment.status)
    ? { phase: deployment.status, error: deployment.error }
    : undefined;

/** How far the bar is filled, from 0 to 1. */
export function shareDone(progress: PublishProgress): number {
  if (progress.phase === 'packing') return 0.05;
  if (progress.phase === 'uploading') return 0.1 + 0.3 * sentShare(progress);
  return progress.phase === 'queued' ? 0.45 : 0.7;
}
