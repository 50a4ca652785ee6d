import { useRef, useState } from 'react';
import type { DomainAnswer, DomainState } from '../../../../shared/bridge/areas/cloud.ts';
import type { CloudApp } from '../../../../shared/records/publishing/cloud-app.ts';
import { velmora } from '../../../ui/bridge.ts';
import { usePolling } from '../../../ui/hooks/time/use-polling.ts';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useLoaded } from '../../../ui/hooks/use-loaded.ts';
import { isDomainReady } from './domain-steps.ts';

const checkEveryMs = 30_000;

interface Checked {
  domain?: DomainState | null;
  at: number;
}

/** A website's own domain, looked at again and again until it works. */
export function useDomain(projectId: string, published: boolean, onApp: (app: CloudApp) => void) {
  const [latest, setLatest] = useState<Checked>();
  const asked = useRef(0);
  /** A look that is overtaken by a change must not bring the old state back. */
  const ask = async (call: () => Promise<DomainAnswer>) => {
    const mine = ++asked.current;
    const { domain, app } = await call();
    if (mine !== asked.current) return false;
    setLatest({ domain, at: Date.now() });
    if (app) onApp(app);
    return true;
  };
  const look = () => velmora.domainGet(projectId);
  const first = useLoaded(`${projectId}:${published}`, async () => published && ask(look));
  const action = useAction(ask);
  const domain = latest?.domain;
  usePolling(() => ask(look), checkEveryMs, Boolean(domain && !isDomainReady(domain)) && !action.busy);
  return {
    loading: first.state === 'loading',
    domain,
    checkedAt: latest?.at,
    busy: action.busy,
    error: action.error || (latest ? '' : first.error),
    bind: (name: string) => action.run(() => velmora.domainSet(projectId, name)),
    unbind: () => action.run(() => velmora.domainRemove(projectId)),
    refresh: () => action.run(look),
  };
}

export type Domain = ReturnType<typeof useDomain>;
