import { useEffect } from 'react';
import type { GithubAccountState, GithubRepo } from '../../../shared/bridge/areas/git.ts';
import { velmora } from '../../ui/bridge.ts';
import { type Loaded, useLoaded } from '../../ui/hooks/use-loaded.ts';

const pollMs = 2000;

/** Loaded again whenever the person comes back from the browser. */
export function useLoadedOnFocus<Value>(load: () => Promise<Value>): Loaded<Value> {
  const loaded = useLoaded('github', load);
  const { reload } = loaded;
  useEffect(() => {
    window.addEventListener('focus', reload);
    return () => window.removeEventListener('focus', reload);
  }, [reload]);
  return loaded;
}

/** The GitHub account once it is known, and where to put the answer of an action. */
export function useGithubState(): [GithubAccountState | undefined, (state: GithubAccountState) => void] {
  const { value, reload, replace } = useLoadedOnFocus(() => velmora.githubState());
  const isPending = value?.pending !== undefined;
  // Also without the focus: the person signs in in another window.
  useEffect(() => {
    if (!isPending) return;
    const timer = setInterval(reload, pollMs);
    return () => clearInterval(timer);
  }, [isPending, reload]);
  return [value, replace];
}

export const useGithubRepos = (): Loaded<GithubRepo[]> => useLoadedOnFocus(() => velmora.githubRepos());

export const openGithubInstall = (): Promise<void> => velmora.githubOpenInstall();
