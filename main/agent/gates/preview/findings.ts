import { cutText, tailText } from '../../../../shared/text/cut-text.ts';
import { messageOf } from '../../../operations/errors.ts';
import type { InspectReport } from '../../../preview/pages/inspection.ts';
import { isConsoleNoise, isCrashError } from '../../../preview/pages/watching/console-lines.ts';
import type { AgentPreview } from '../../tools/options.ts';

export const readyUrl = ({ state }: AgentPreview): string | null =>
  state.status === 'ready' ? state.url : null;

export const notOpenedNote = (path: string, error: unknown): string =>
  `${path}: 页面打不开(${cutText(messageOf(error), 120)})`;

/** What a page has complained about, under a heading; empty when it was quiet. */
export function pageNote(heading: string, report: InspectReport, maxLines: number): string {
  const told = (lines: string[], kind: string, chars: number) =>
    lines.filter((line) => !isConsoleNoise(line)).map((line) => `  ${kind}: ${cutText(line, chars)}`);
  // Many missing pictures must not hide a crash.
  const errors = report.consoleErrors.toSorted((a, b) => Number(isCrashError(b)) - Number(isCrashError(a)));
  const lines = new Set([...told(errors, 'console', 300), ...told(report.failedRequests, 'request', 200)]);
  return lines.size > 0 ? [heading, ...[...lines].slice(0, maxLines)].join('\n') : '';
}

/** The development server's errors, then the notes. */
export function problemText(buildErrors: string, notes: string[]): string {
  const sections = [buildErrors && `dev server 报错:\n${buildErrors}`, ...notes];
  return tailText(sections.filter(Boolean).join('\n\n'), 6000);
}
