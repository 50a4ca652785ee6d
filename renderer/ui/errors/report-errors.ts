import { fieldOf } from '../../../shared/as-object.ts';
import { appMessages } from '../../../shared/messages/app/app-messages.ts';
import { locales } from '../../../shared/messages/languages.ts';
import { velmora } from '../bridge.ts';
import { translate } from '../language/locale.ts';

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

/** Refusals that the person has already seen in words; nobody needs to look into them. */
const quietRejectionKeys = [
  'auth.needLogin',
  'auth.needLoginForModel',
  'session.needLogin',
  'publish.inProgress',
  'cloud.notBound',
  'auth.badPasteCode',
] as const;

const quietTexts = new Set(
  quietRejectionKeys.flatMap((key) => locales.map((locale) => translate(appMessages, locale, key))),
);
const busyPublishing = '等它结束';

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

/** The report of an unhandled rejection, or nothing when it is one of the everyday refusals. */
export function rejectionReport(reason: unknown): WindowErrorReport | undefined {
  const message = thrownText(reason);
  if (quietTexts.has(message) || message.includes(busyPublishing)) return undefined;
  return { message, stack: stackOf(reason), context: { kind: 'unhandledrejection' } };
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
