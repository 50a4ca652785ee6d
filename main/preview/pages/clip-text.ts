import { cutText } from '../../../shared/text/cut-text.ts';

/** One line for a report. */
export function clipText(text: string, limit = 220): string {
  const line = text.replace(/\s+/g, ' ').trim();
  return line.length > limit ? `${cutText(line, limit)}…` : line;
}
