export const parkedAtMost = 4;

let parked: readonly File[] = [];

/** Keeps the idea's files until their product exists. Every start calls it, so that none goes with a later one. */
export function parkAttachments(files: readonly File[]): void {
  parked = files.slice(0, parkedAtMost);
}

export function takeParkedAttachments(): readonly File[] {
  const files = parked;
  parked = [];
  return files;
}
