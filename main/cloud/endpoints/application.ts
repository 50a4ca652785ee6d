import { cloudFailure, fetchAnswer } from '../transfer.ts';

type System = Pick<NodeJS.Process, 'platform' | 'arch'>;

export const feedUrl = (cloudUrl: string, { platform, arch }: System = process) =>
  `${cloudUrl}/updates/${platform}-${arch}`;

export function downloadPageUrl(cloudUrl: string, { platform, arch }: System = process): string {
  if (platform !== 'darwin') return `${cloudUrl}/download/win`;
  return `${cloudUrl}/download/${arch === 'x64' ? 'mac-intel' : 'mac'}`;
}

/** What the cloud says of the versions it still serves; null when it can't say. */
export const askMinVersion = (cloudUrl: string): Promise<unknown> =>
  fetchAnswer(`${cloudUrl}/api/desktop/min-version`, { signal: AbortSignal.timeout(8_000) })
    .then((response) => (response.ok ? response.json() : null))
    .catch(() => null);

/** Posts also for people who are not signed in; resolves with whatever status comes back. */
type PostFreely = (path: string, body: object, timeoutMs: number) => Promise<Response>;

export const reportEndpoints = (postFreely: PostFreely) => ({
  async sendFeedback(feedback: object): Promise<void> {
    const response = await postFreely('/api/feedback', feedback, 10_000);
    if (!response.ok) throw await cloudFailure(response);
  },

  /** Whether the events are done with: a refused batch would be refused again. */
  async sendEvents(batch: object): Promise<boolean> {
    const response = await postFreely('/api/telemetry/events', batch, 10_000).catch(() => null);
    return response !== null && response.status < 500;
  },

  async reportError(report: object): Promise<boolean> {
    const response = await postFreely('/api/telemetry/errors', report, 8_000).catch(() => null);
    return response?.ok === true;
  },
});
