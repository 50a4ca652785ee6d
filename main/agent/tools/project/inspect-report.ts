import { cutText } from '../../../../shared/text/cut-text.ts';
import type { InspectReport } from '../../../preview/pages/inspection.ts';
import { playtestReportText } from '../../gates/preview/playtest-text.ts';

/** A page as the model reads it. */
export function formatInspectReport(url: string, report: InspectReport, buildErrors: string): string {
  const { title, playtest, consoleErrors, failedRequests, text } = report;
  return [
    `url: ${url}`,
    `title: ${title}`,
    ...(playtest ? [playtestReportText(playtest)] : []),
    ...(buildErrors ? ['dev server build/runtime errors (必须先修):', buildErrors, ''] : []),
    `console errors (${consoleErrors.length}):`,
    ...consoleErrors.slice(0, 10).map((line) => `  ${cutText(line, 300)}`),
    `failed requests (${failedRequests.length}):`,
    ...failedRequests.slice(0, 10).map((line) => `  ${line}`),
    'visible text:',
    cutText(text, 2000),
  ].join('\n');
}
