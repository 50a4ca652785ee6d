import { useEffect, useState } from 'react';
import type { RepoRef } from '../../../repositories/repo-url.ts';
import { velmora } from '../../../ui/bridge.ts';

export type RepoVisibility = 'public' | 'private' | 'unknown';

const typingPauseMs = 400;

export function useRepoVisibility(ref: RepoRef | undefined): RepoVisibility | 'checking' | undefined {
  const { host, path } = ref ?? {};
  const [known, setKnown] = useState<{ host: string; path: string; visibility: RepoVisibility }>();
  useEffect(() => {
    if (!host || !path) return;
    let isCurrent = true;
    const timer = setTimeout(async () => {
      const visibility = await velmora.publishRepoVisibility(host, path).catch(() => 'unknown' as const);
      if (isCurrent) setKnown({ host, path, visibility });
    }, typingPauseMs);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [host, path]);
  if (!ref) return undefined;
  return known?.host === ref.host && known.path === ref.path ? known.visibility : 'checking';
}
