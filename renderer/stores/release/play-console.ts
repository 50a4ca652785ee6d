import type { ReleaseWorkflow } from '../../../shared/records/release-workflow.ts';
import { velmora } from '../../common/bridge.ts';
import { outsideAddresses } from '../../publishing/pieces/outside-addresses.ts';

export const playConsoleUrl = (release: ReleaseWorkflow | undefined): string =>
  release?.consoleUrl || outsideAddresses.playConsole;

/** An account of one's own opens in the browser that is signed in to it. */
export async function openPlayConsoleFor(release: ReleaseWorkflow | undefined): Promise<void> {
  if (release?.draft.credential === 'own') await velmora.openPlayConsole(playConsoleUrl(release));
  else window.open(playConsoleUrl(release), '_blank', 'noreferrer');
}
