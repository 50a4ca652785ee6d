/** Beyond this the comparison would hold up the application. It also keeps the table's entries within 16 bits. */
const maxCells = 4_000_000;
const contextLines = 2;

interface DiffLine {
  mark: ' ' | '+' | '-';
  text: string;
  /** In the new text. */
  number: number;
}

/** The changed lines, each run with some unchanged ones around it. */
export function lineDiff(oldText: string, newText: string): string {
  const before = oldText.split(/\r?\n/);
  const after = newText.split(/\r?\n/);
  if (before.length * after.length > maxCells) return after.map((line) => `+${line}`).join('\n');

  const lines = compare(before, after);
  const isShown = lines.map((_, at) =>
    lines.slice(Math.max(0, at - contextLines), at + contextLines + 1).some(({ mark }) => mark !== ' '),
  );
  return lines
    .flatMap(({ mark, text, number }, at) => {
      if (!isShown[at]) return [];
      return isShown[at - 1] ? [mark + text] : [`@@ 第 ${number} 行附近`, mark + text];
    })
    .join('\n');
}

function compare(before: string[], after: string[]): DiffLine[] {
  const common = commonLengths(before, after);
  const lines: DiffLine[] = [];
  for (let old = 0, now = 0; old < before.length || now < after.length; ) {
    const number = now + 1;
    if (before[old] === after[now]) {
      lines.push({ mark: ' ', text: after[now++] ?? '', number });
      old++;
    } else if (now < after.length && common(old, now + 1) >= common(old + 1, now)) {
      lines.push({ mark: '+', text: after[now++] ?? '', number });
    } else {
      lines.push({ mark: '-', text: before[old++] ?? '', number });
    }
  }
  return lines;
}

/** How many lines the two texts have in common from a pair of places on. */
function commonLengths(before: string[], after: string[]): (old: number, now: number) => number {
  const width = after.length + 1;
  const table = new Uint16Array((before.length + 1) * width);
  const common = (old: number, now: number) => table[old * width + now] ?? 0;
  for (let old = before.length - 1; old >= 0; old--) {
    for (let now = after.length - 1; now >= 0; now--) {
      table[old * width + now] =
        before[old] === after[now]
          ? common(old + 1, now + 1) + 1
          : Math.max(common(old + 1, now), common(old, now + 1));
    }
  }
  return common;
}
