import type { HostingProvider } from '../../shared/records/publishing/push-key.ts';

/** Where the stand-in at this address answers for each host. */
export const hostAddresses = (standIn: string): Record<`${HostingProvider}Api`, string> => ({
  railwayApi: `${standIn}/railway`,
  vercelApi: `${standIn}/vercel`,
});
