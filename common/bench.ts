/** One line of the table that `npm run bench` prints. */
export interface BenchRow {
  name: string;
  value: string;
  /** What the means below us need for the same work, measured in the same run. */
  compare?: string;
  /** What it must not exceed on a quiet machine. */
  limit?: string;
}

export async function measure(work: () => unknown): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

export const inMs = (ms: number): string => `${ms < 10 ? ms.toFixed(2) : Math.round(ms)} ms`;

/** `part` 0.5 is the median. */
export function percentile(values: readonly number[], part: number): number {
  const sorted = [...values].sort((a, b) => a - b);
  return sorted[Math.min(sorted.length - 1, Math.floor(sorted.length * part))] ?? Number.NaN;
}
