import { every } from '../../common/waiting/sleep.ts';
import { fieldOf } from '../../shared/as-object.ts';
import type { UpdaterState } from '../../shared/bridge/areas/app.ts';
import { cutText } from '../../shared/text/cut-text.ts';
import { askMinVersion } from '../cloud/endpoints/application.ts';
import { isOlderVersion } from './versions.ts';

export type Demand = NonNullable<UpdaterState['forced']>;

export interface Installed {
  cloudUrl: string;
  current: string;
  packaged: boolean;
}

const pollMs = 30 * 60_000;
const focusPollMs = 5 * 60_000;

/** The newer version that the cloud insists on. A cloud that can't say demands nothing. */
export async function fetchMinVersion(
  { cloudUrl, current, packaged }: Installed,
  env = process.env,
): Promise<Demand | null> {
  const tried = packaged ? undefined : env.TOVA_FORCE_MIN?.trim();
  if (tried) {
    return isOlderVersion(current, tried) ? { minVersion: tried, note: env.TOVA_FORCE_NOTE || null } : null;
  }
  const answer = await askMinVersion(cloudUrl);
  const [minVersion, note] = [fieldOf(answer, 'minVersion'), fieldOf(answer, 'note')];
  if (typeof minVersion !== 'string' || !/^\d+\.\d+\.\d+$/.test(minVersion)) return null;
  if (!isOlderVersion(current, minVersion)) return null;
  return { minVersion, note: (typeof note === 'string' && cutText(note.trim(), 300)) || null };
}

export function forcedPatch({ forced }: UpdaterState, demand: Demand | null): Partial<UpdaterState> | null {
  if (!demand) return forced ? { forced: undefined, forcedStuck: undefined } : null;
  return forced?.minVersion === demand.minVersion && forced.note === demand.note ? null : { forced: demand };
}

/** Asks at once and then now and again. Answers what to call when the person comes back to the window. */
export function startForcedUpdatePoll(
  ask: () => Promise<Demand | null>,
  take: (demand: Demand | null) => void,
) {
  let askedAt = 0;
  const poll = () => {
    askedAt = Date.now();
    void ask().then(take);
  };
  poll();
  every(pollMs, poll);
  return () => {
    if (Date.now() - askedAt >= focusPollMs) poll();
  };
}
