import type { StorePlatform } from '../../../../shared/records/product-code.ts';
import type { PublishExtras } from '../../../../shared/release/publish-extras.ts';
import { accountsAt, storeAccountState } from '../../../release/progress/store-account.ts';

type AccountExtras = Pick<PublishExtras, 'creds' | 'access' | 'lock'>;

/** Which account a system is published with, and whether that can still change. */
export function accountLine(os: StorePlatform, extras: AccountExtras, built: boolean, loggedIn: boolean) {
  const state = loggedIn ? storeAccountState(os, extras) : 'unknown';
  const lock = os === 'ios' ? extras.lock : undefined;
  const { own, hosted } = accountsAt(os, extras.creds);
  const credential = (lock?.locked ? lock.mine : state === 'own') ? own : hosted;
  const label = credential?.label ?? '';
  const hasAccount = state === 'own' || state === 'shared';
  const locked = Boolean(lock?.locked) || (built && hasAccount);
  return {
    state,
    hasAccount,
    hosted: (lock?.locked ? !lock.mine : state === 'shared') || Boolean(credential?.shared),
    /** The label of a bare API key tells nobody anything. */
    label: label.startsWith('Key ') ? '' : label,
    team: os === 'ios' ? (lock?.teamId ?? /Team (\w{10})\b/.exec(label)?.[1]) : undefined,
    locked,
    problem: lock && !lock.usable ? (lock.reason ?? 'removed_from_shared') : undefined,
    needsSetup: !locked && !built && (state === 'none' || state === 'pending'),
  };
}
