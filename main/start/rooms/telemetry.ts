import { OperationRegistry } from '../../operations/registry.ts';
import { setPublishTracker } from '../../publishing/website/publish-web.ts';
import { BehaviorTracker } from '../../telemetry/behavior-tracker.ts';
import { ErrorReporter } from '../../telemetry/error-reporter.ts';
import { operationObserver, registerTelemetryOperations } from '../../telemetry/operations.ts';
import type { Shell } from '../shell.ts';
import type { Account } from './account.ts';

export type Telemetry = ReturnType<typeof startTelemetry>;

/** Error reports, usage events, and the registry whose operations both watch. */
export function startTelemetry(
  { application, windows }: Shell,
  { account: { cloud } }: { account: Account },
) {
  const { version, packaged, folders } = application;
  const reporter = new ErrorReporter({
    version,
    packaged,
    shellVersion: () => windows.browserVersion,
    send: (report) => cloud.reportError(report),
  });
  reporter.install();
  const tracker = new BehaviorTracker({
    userData: folders.userData,
    version,
    send: (batch) => cloud.sendEvents(batch),
  });
  tracker.start();
  tracker.track('app.open', { packaged });
  setPublishTracker(({ status }, { project, backend }) =>
    tracker.track('publish.web', { ok: status === 'ready', backend, mode: project.mode ?? 'web' }),
  );
  application.onQuit('before', () => {
    tracker.persistSync();
    void tracker.flush();
  });

  const registry = new OperationRegistry(operationObserver(tracker, reporter));
  registerTelemetryOperations({ handle: registry.registerHandler, tracker, reporter });
  return { registry, tracker, reporter };
}
