import { cutText } from '../../../shared/text/cut-text.ts';

export const withoutForbidden = (name: string): string => name.replace(/[[\]:*?/\\]|^'|'$/g, ' ');

/** Records the name in `used`, in lower case. */
export function uniqueSheetName(name: string, used: Set<string>): string {
  const base = cutText(withoutForbidden(name).trim() || 'Sheet', 28);
  let candidate = base;
  for (let number = 2; used.has(candidate.toLowerCase()); number++) candidate = `${base} ${number}`;
  used.add(candidate.toLowerCase());
  return candidate;
}
