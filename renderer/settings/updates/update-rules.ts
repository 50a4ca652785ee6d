import type { UpdaterState } from '../../../shared/bridge/areas/app.ts';

/** A restart is not offered while Tova works. */
export function showsUpdateBanner({ version, status, error }: UpdaterState, busy: boolean): boolean {
  if (!version) return false;
  if (status === 'downloaded') return !busy;
  return status === 'available' || status === 'downloading' || (status === 'error' && Boolean(error));
}

export const noteLines = (notes = ''): string[] =>
  notes
    .split('\n')
    .map((line) => line.trim().replace(/^[-*]\s*/, ''))
    .filter(Boolean)
    .slice(0, 8);

export type ForcedStep = 'progress' | 'move' | 'manual' | 'failed' | 'go' | 'finding';

/** What can be done next about an update that the cloud demands. */
export function forcedStep(update: UpdaterState, confirmed: boolean): ForcedStep {
  const { status, version, needsMove, cannotAutoInstall, manualUrl } = update;
  if (status === 'downloading' || (confirmed && status === 'downloaded')) return 'progress';
  if (needsMove) return 'move';
  if (status === 'error') return cannotAutoInstall && manualUrl ? 'manual' : 'failed';
  return version && (status === 'available' || status === 'downloaded') ? 'go' : 'finding';
}
