import { fieldOf } from '../../../shared/as-object.ts';
import { velmora } from '../bridge.ts';

/** What `reportError` of the bridge takes, with all that the window knows. */
export interface WindowErrorReport {
  message: string;
  stack?: string;
  context:
    | { kind: 'window.error'; file: string; line: number }
    | { kind: 'unhandledrejection' }
    | { kind: 'render'; componentStack: string };
}

export const reportError = (report: WindowErrorReport): void =>
  void velmora.reportError(report).catch(() => {});

/** Anything may be thrown, also what has no text or no way to become one. */
function thrownText(thrown: unknown): string {
  const message = fieldOf(thrown, 'message');
  if (typeof message === 'string' && message) return message;
  const kind = Object.prototype.toString.call(thrown);
  try {
    return String(thrown) || kind;
  } catch {
    return kind;
  }
}

function stackOf(thrown: unknown): string | undefined {
  const stack = fieldOf(thrown, 'stack');
  return typeof stack === 'string' ? stack : undefined;
}

/** The report of an unhandled rejection. What is written for the person is no fault, or the main process has told it. */
export function rejectionReport(reason: unknown): WindowErrorReport | undefined {
  if (fieldOf(reason, 'forUser') === true) return undefined;
  return { message: thrownText(reason), stack: stackOf(reason), context: { kind: 'unhandledrejection' } };
}

export function watchErrors(): void {
  window.addEventListener('error', (event) => {
    reportError({
      message: event.message || thrownText(event.error),
      stack: stackOf(event.error),
      context: { kind: 'window.error', file: event.filename, line: event.lineno },
    });
  });
  window.addEventListener('unhandledrejection', (event) => {
    const report = rejectionReport(event.reason);
    if (report) reportError(report);
  });
}
