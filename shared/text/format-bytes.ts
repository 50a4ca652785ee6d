const kilo = 1024;
const mega = kilo * kilo;

export function formatBytes(bytes: number): string {
  if (bytes < kilo) return `${bytes} B`;
  return bytes < mega ? `${Math.round(bytes / kilo)} KB` : `${(bytes / mega).toFixed(1)} MB`;
}
