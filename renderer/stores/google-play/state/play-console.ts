import type { ReleaseWorkflow } from '../../../../shared/records/publishing/release-workflow.ts';
import { velmora } from '../../../ui/bridge.ts';
import { outsideAddresses } from '../../../ui/links/outside-addresses.ts';

/** An account of one's own opens in the browser that is signed in to it. */
export async function openPlayConsoleFor(release: ReleaseWorkflow | undefined): Promise<void> {
  const url = release?.consoleUrl || outsideAddresses.playConsole;
  if (release?.draft.credential === 'own') await velmora.openPlayConsole(url);
  else window.open(url, '_blank', 'noreferrer');
}
