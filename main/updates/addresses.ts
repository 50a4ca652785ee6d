type System = Pick<NodeJS.Process, 'platform' | 'arch'>;

export const feedUrl = (cloudUrl: string, { platform, arch }: System = process) =>
  `${cloudUrl}/updates/${platform}-${arch}`;

export function downloadPageUrl(cloudUrl: string, { platform, arch }: System = process): string {
  if (platform !== 'darwin') return `${cloudUrl}/download/win`;
  return `${cloudUrl}/download/${arch === 'x64' ? 'mac-intel' : 'mac'}`;
}
