/** A path below a folder, written with the folder's own kind of separator. */
export function joinPath(base: string, rel: string): string {
  if (!rel || rel === '.') return base;
  const separator = base.includes('\\') && !base.includes('/') ? '\\' : '/';
  return [base.replace(/[/\\]+$/, ''), ...rel.split('/')].join(separator);
}
