/** The lines of `before` that read otherwise at the same place of `after`; for changes that add no lines. */
export function diffLines(before: string, after: string): { before: string; after: string }[] {
  const later = after.split('\n');
  return before
    .split('\n')
    .map((line, at) => ({ before: line, after: later[at] ?? '' }))
    .filter((pair) => pair.before !== pair.after);
}
