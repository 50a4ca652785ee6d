export type VersionTriple = [major: number, minor: number, patch: number];

/** Reads the beginning of a version: `1.2.3-beta` is 1, 2, 3 and `2` is 2, 0, 0. */
function parseVersion(text: string): VersionTriple | undefined {
  const [, major, minor = 0, patch = 0] = /^(\d+)(?:\.(\d+)(?:\.(\d+))?)?/.exec(text.trim()) ?? [];
  return major === undefined ? undefined : [Number(major), Number(minor), Number(patch)];
}

/** Above 0 when the first is the higher one. What is no version counts as 0.0.0. */
export function compareVersions(first: string, second: string): number {
  const a = parseVersion(first) ?? [0, 0, 0];
  const b = parseVersion(second) ?? [0, 0, 0];
  return a[0] - b[0] || a[1] - b[1] || a[2] - b[2];
}

/** The version to release: a store takes none that isn't higher than the one it shows. */
export function nextVersion(
  current: string | undefined,
  live: string | null | undefined,
): string | undefined {
  const shown = live && parseVersion(live);
  if (!shown || (current && compareVersions(current, live) > 0)) return current;
  return `${shown[0]}.${shown[1]}.${shown[2] + 1}`;
}
