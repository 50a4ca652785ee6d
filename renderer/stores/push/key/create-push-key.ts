import { velmora } from '../../../ui/bridge.ts';
import { whilePending } from '../while-pending.ts';

interface Asker {
  teamId?: string;
  isShown(): boolean;
  /** The person has to sign in at Apple now. */
  onBrowser(): void;
}

/** The cloud makes the key, or else a window on Apple's site does. No window opens for a view that is gone. */
export async function createPushKey(projectId: string, { teamId, isShown, onBrowser }: Asker) {
  const answer = await whilePending(() => velmora.iosPushAuto(projectId), isShown);
  if (answer?.status !== 'manual') return answer;
  if (!isShown()) return undefined;
  onBrowser();
  return velmora.iosPushBrowser(projectId, answer.teamId ?? teamId);
}
