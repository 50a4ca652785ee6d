const kilo = 1024;
export const mebibyte = kilo * kilo;

export function formatBytes(bytes: number): string {
  if (bytes < kilo) return `${bytes} B`;
  return bytes < mebibyte ? `${Math.round(bytes / kilo)} KB` : `${(bytes / mebibyte).toFixed(1)} MB`;
}

/** Shorter, and never less than 1KB. */
export const formatUploadSize = (bytes: number): string =>
  bytes >= mebibyte ? `${(bytes / mebibyte).toFixed(1)}MB` : `${Math.max(1, Math.round(bytes / kilo))}KB`;
