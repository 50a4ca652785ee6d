import type { HostingProvider } from '../../../../shared/records/publishing/push-key.ts';
import { outsideAddresses } from '../../../ui/links/outside-addresses.ts';

export const backendProviderLabels: Record<HostingProvider, string> = {
  railway: 'Railway',
  vercel: 'Vercel',
};

export const backendTokenPages: Record<HostingProvider, string> = {
  railway: outsideAddresses.railwayTokens,
  vercel: outsideAddresses.vercelTokens,
};
