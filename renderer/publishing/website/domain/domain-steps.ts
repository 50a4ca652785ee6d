import type { DomainState } from '../../../../shared/bridge/areas/cloud.ts';

interface DomainStep {
  kind: 'verify' | 'point';
  state: 'done' | 'active' | 'waiting';
  records: DomainState['records'];
}

export const isDomainReady = ({ verified, configured }: DomainState): boolean => verified && configured;

/** First the proof that the domain is the person's, where one is asked for; then pointing it at the website. */
export function domainSteps({ verified, configured, records }: DomainState): DomainStep[] {
  const proofs = records.filter(({ type }) => type === 'TXT');
  const point: DomainStep = {
    kind: 'point',
    state: configured ? 'done' : verified || proofs.length === 0 ? 'active' : 'waiting',
    records: records.filter(({ type }) => type !== 'TXT'),
  };
  if (proofs.length === 0) return [point];
  return [{ kind: 'verify', state: verified ? 'done' : 'active', records: proofs }, point];
}
