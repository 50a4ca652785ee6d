import { useEffect, useSyncExternalStore } from 'react';
import type { UserProfile } from '../../shared/bridge/areas/account.ts';
import { velmora } from '../common/bridge.ts';

/** The profile of the person who signed in last. */
let profileCache: { userId: string; profile: UserProfile } | undefined;
let loadingFor: string | undefined;
const listeners = new Set<() => void>();

export function setProfileCache(userId: string, profile: UserProfile): void {
  profileCache = { userId, profile };
  for (const changed of [...listeners]) changed();
}

const cachedProfile = (userId: string | undefined): UserProfile | null =>
  userId && profileCache?.userId === userId ? profileCache.profile : null;

function subscribe(changed: () => void): () => void {
  listeners.add(changed);
  return () => listeners.delete(changed);
}

async function loadProfile(userId: string): Promise<void> {
  if (cachedProfile(userId) || loadingFor === userId) return;
  loadingFor = userId;
  const profile = await velmora.profileGet().catch(() => null); // the e-mail stands in for the name
  if (loadingFor !== userId) return;
  loadingFor = undefined;
  if (profile) setProfileCache(userId, profile);
}

/** Name and picture of a signed-in person, the same everywhere; null while unknown. */
export function useProfile(userId: string | undefined): UserProfile | null {
  useEffect(() => {
    if (userId) loadProfile(userId);
  }, [userId]);
  return useSyncExternalStore(subscribe, () => cachedProfile(userId));
}

export const isProfileUnset = (profile: UserProfile | null): boolean =>
  profile !== null && !profile.nickname && !profile.avatarCustom;
