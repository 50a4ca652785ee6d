import { useEffect } from 'react';
import type { UserProfile } from '../../shared/bridge/areas/account.ts';
import { velmora } from '../ui/bridge.ts';
import { makeStore, useStore } from '../ui/store.ts';

/** The profile of the person who signed in last. */
const profileCache = makeStore<{ userId: string; profile: UserProfile } | undefined>(undefined);
let loadingFor: string | undefined;

export const setProfileCache = (userId: string, profile: UserProfile): void =>
  profileCache.set({ userId, profile });

function cachedProfile(userId: string | undefined): UserProfile | null {
  const known = profileCache.get();
  return known && known.userId === userId ? known.profile : null;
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
  return useStore(profileCache, () => cachedProfile(userId));
}

export const isProfileUnset = (profile: UserProfile | null): boolean =>
  profile !== null && !profile.nickname && !profile.avatarCustom;
