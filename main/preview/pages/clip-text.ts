import { cutText } from '../../../shared/text/cut-text.ts';

const limit = 220;

/** One line for a report. */
export function clipText(text: string): string {
  const line = text.replace(/\s+/g, ' ').trim();
  return line.length > limit ? `${cutText(line, limit)}…` : line;
}
