import { pollUntil } from '../../common/waiting/poll-until.ts';
import type { Sleep } from '../../common/waiting/sleep.ts';
import type { PreviewState } from '../../shared/records/preview-state.ts';

export interface WaitForPreview {
  state(): PreviewState | undefined;
  start(): Promise<PreviewState>;
  /** Told once, when it takes longer than a look. */
  onWait?(): void;
  timeoutMs?: number;
  now?(): number;
  sleep?: Sleep;
}

export type ReadyPreview = PreviewState & { status: 'ready'; url: string };

const isReady = (state: PreviewState | undefined): state is ReadyPreview =>
  state?.status === 'ready' && state.url !== null;

/** The running preview of a project, started when it isn't yet; `undefined` when it fails or takes too long. */
export async function waitForPreview(options: WaitForPreview): Promise<ReadyPreview | undefined> {
  const { timeoutMs = 120_000, now, sleep } = options;
  const before = options.state();
  if (isReady(before)) return before;
  options.onWait?.();
  if (!before || before.status === 'stopped' || before.status === 'error') await options.start();
  const settled = await pollUntil(
    () => {
      const state = options.state();
      return isReady(state) || state?.status === 'error' ? state : undefined;
    },
    { everyMs: 1000, timeoutMs, now, sleep },
  );
  return isReady(settled) ? settled : undefined;
}
