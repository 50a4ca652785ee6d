import { useEffect, useState } from 'react';
import type { PublishEvent } from '../../../shared/records/publishing/publishing.ts';
import { backendStaleness, isServerBehind } from '../../../shared/release/backend-staleness.ts';
import { useProjectChange } from '../../release/cloud-app/use-project-change.ts';
import { useWorkInFlight } from '../../release/cloud-app/use-work-in-flight.ts';
import { backendPhaseKeys } from '../../release/progress/status-keys.ts';
import { velmora } from '../../ui/bridge.ts';
import { useLoaded } from '../../ui/hooks/use-loaded.ts';
import { backendDeploys } from './backend-deploys.ts';

/** An app's server: how what is live stands to its code, and how to put it live. Another key reads the cloud again. */
export function useBackend(projectId: string, refreshKey?: unknown) {
  const { state, value, error, reload } = useLoaded(
    projectId,
    () => velmora.cloudAppGet(projectId),
    refreshKey,
  );
  useProjectChange(projectId, reload);
  const [step, setStep] = useState<PublishEvent>();
  useWorkInFlight(projectId, (event) => setStep(event.finished ? undefined : event));
  const job = backendDeploys.useJob(projectId);
  useEffect(() => () => backendDeploys.forget(projectId), [projectId]);
  const stale = backendStaleness(value);
  const running = job?.state === 'running' || step !== undefined;
  const withBuild = running && job?.state !== 'running';
  return {
    loading: state === 'loading' && !running,
    stale,
    isStale: isServerBehind(stale),
    running,
    /** It goes live as a part of a build. */
    withBuild,
    phase: withBuild && !step?.backend ? undefined : backendPhaseKeys[step?.phase ?? 'packing'],
    job,
    deployError: job?.state === 'failed' ? job.error : '',
    loadError: error,
    /** Nobody knows what there is: it must not look like nothing. */
    isUnread: state === 'failed',
    deploy: () => backendDeploys.run(projectId, () => velmora.appBackendDeploy(projectId)),
  };
}
