import { diff } from 'node:util';

/** Beyond this the comparison would hold up the application. */
const maxCells = 4_000_000;
const contextLines = 2;

/** The changed lines, each run with some unchanged ones around it. */
export function lineDiff(oldText: string, newText: string): string {
  const before = oldText.split(/\r?\n/);
  const after = newText.split(/\r?\n/);
  if (before.length * after.length > maxCells) return after.map((line) => `+${line}`).join('\n');

  const lines = diff(after, before);
  const isShown = lines.map((_, at) =>
    lines.slice(Math.max(0, at - contextLines), at + contextLines + 1).some(([change]) => change !== 0),
  );
  let number = 1; // in the new text
  return lines
    .flatMap(([change, text], at) => {
      const place = `@@ 第 ${number} 行附近`;
      if (change >= 0) number++;
      if (!isShown[at]) return [];
      const line = `${change === 0 ? ' ' : change > 0 ? '+' : '-'}${text}`;
      return isShown[at - 1] ? [line] : [place, line];
    })
    .join('\n');
}
