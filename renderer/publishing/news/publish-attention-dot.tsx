import { lazy, Suspense } from 'react';
import { storePlatforms } from '../../../shared/products/store-platforms.ts';
import type { PendingSubmission } from '../../../shared/records/publishing/submission.ts';
import { velmora } from '../../ui/bridge.ts';
import { usePolling } from '../../ui/hooks/time/use-polling.ts';
import { useLoaded } from '../../ui/hooks/use-loaded.ts';

// Its words are in a catalogue that the first screen doesn't load.
const ExplainedDot = lazy(async () => ({ default: (await import('./explained-dot.tsx')).ExplainedDot }));

function whyAttention(pending: PendingSubmission | null) {
  if (!pending?.buildId || pending.preparing !== undefined) return undefined;
  if (pending.blocked?.code === 'asc_app_missing' && pending.blocked.asc) return 'ios.stepAscSelf';
  return pending.error ? 'store.attentionFailed' : undefined;
}

/** A submission to a store needs the person. */
export function PublishAttentionDot({ projectId }: { projectId: string }) {
  const pending = useLoaded(projectId, () =>
    Promise.all(storePlatforms.map((os) => velmora.submitPending(projectId, os))),
  );
  usePolling(pending.reload, 15_000);
  const why = pending.value?.map(whyAttention).find(Boolean);
  return (
    why && (
      <Suspense>
        <ExplainedDot why={why} />
      </Suspense>
    )
  );
}
