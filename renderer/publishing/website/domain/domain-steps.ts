import type { DomainState } from '../../../../shared/bridge/areas/cloud.ts';
import { stepsOf } from '../../../../shared/release/steps.ts';

export const isDomainReady = ({ verified, configured }: DomainState): boolean => verified && configured;

/** First the proof that the domain is the person's, where one is asked for; then pointing it at the website. */
export function domainSteps({ verified, configured, records }: DomainState) {
  const proofs = records.filter(({ type }) => type === 'TXT');
  const recordsOf = { verify: proofs, point: records.filter(({ type }) => type !== 'TXT') };
  const keys = proofs.length > 0 ? (['verify', 'point'] as const) : (['point'] as const);
  return stepsOf<'verify' | 'point'>(keys, { verify: verified, point: configured }).map((step) => ({
    ...step,
    records: recordsOf[step.key],
  }));
}
