import { releaseMessages } from '../../messages/release/release-messages.ts';
import { useT } from '../language/locale.ts';

export type DisabledReason =
  `busy.${'aiWorking' | 'building' | 'publishing' | 'working' | 'loading'}` | 'store.viewOnlyNamed';

/** The `data-why` of an area: what its disabled controls tell when pointed at, unless they have a title. */
export function useDisabledReason(key: DisabledReason | undefined, owner?: string): string | undefined {
  const t = useT(releaseMessages);
  return key && t(key, { owner });
}
