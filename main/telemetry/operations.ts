import { app } from '../../shared/bridge/areas/app.ts';
import type { OperationObserver, RegisterHandler } from '../operations/registry.ts';
import type { BehaviorTracker } from './behavior-tracker.ts';
import type { ErrorReporter } from './error-reporter.ts';

/** Lets the registry count its operations and report their failures. */
export const operationObserver = (tracker: BehaviorTracker, reporter: ErrorReporter): OperationObserver => ({
  track: (name, props) => tracker.track(name, props),
  worthReporting: (error) => reporter.worthReporting(error),
  report: (error, context) => reporter.report('desktop-main', error, context),
});

export interface TelemetryOperations {
  handle: RegisterHandler;
  tracker: BehaviorTracker;
  reporter: ErrorReporter;
}

export function registerTelemetryOperations({ handle, tracker, reporter }: TelemetryOperations): void {
  handle(app.track, (_page, name, props) => {
    if (typeof name === 'string' && name.startsWith('ui.')) tracker.track(name, props);
    return undefined;
  });
  handle(app.behaviorGetEnabled, () => tracker.enabled());
  handle(app.behaviorSetEnabled, async (_page, on) => {
    // The last thing told is that nothing more will be.
    if (!on) tracker.track('settings.behavior', { on: false });
    await tracker.flushAll();
    return tracker.setEnabled(Boolean(on));
  });
  handle(app.reportError, (_page, report) => reporter.fromRenderer(report));
}
