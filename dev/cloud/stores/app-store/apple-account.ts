import type { AppleAccountLock } from '../../../../shared/records/publishing/cloud-app.ts';
import type { StoredApp } from '../../apps.ts';
import type { Cloud } from '../../cloud.ts';
import { appStoreOf, changeAppStore } from './change-app-store.ts';

/** The account that an app stays with, or else the one its first upload would go to. */
export function appleAccountOf(cloud: Cloud, { app, owner }: StoredApp): AppleAccountLock | undefined {
  const { name: ownTeam, preferShared } = cloud.storeAccounts.of(owner, 'apple');
  const hosted = cloud.storeAccounts.mayUseHosted(owner, 'apple');
  const kept = appStoreOf(cloud.releases.of(app.id)).account;
  if (!kept) {
    const mine = Boolean(ownTeam) && !(preferShared && hosted);
    return mine || hosted
      ? { locked: false, mine, usable: true, ...(mine && { teamId: ownTeam }) }
      : undefined;
  }
  const { teamId } = kept;
  const usable = teamId ? teamId === ownTeam : hosted;
  const ownReason = ownTeam ? 'team_changed' : 'own_unbound';
  const reason = teamId ? ownReason : 'removed_from_shared';
  return { locked: true, mine: Boolean(teamId), teamId, usable, ...(!usable && { reason }) };
}

export function lockAppleAccount(cloud: Cloud, stored: StoredApp): void {
  const account = appleAccountOf(cloud, stored);
  if (account && !account.locked)
    changeAppStore(cloud, stored, (record) => Object.assign(record, { account: { teamId: account.teamId } }));
}
