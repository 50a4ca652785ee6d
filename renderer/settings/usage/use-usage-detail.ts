import type { UsageDays, UsageDetail } from '../../../shared/bridge/areas/cloud.ts';
import { velmora } from '../../ui/bridge.ts';
import { type Loaded, useLoaded } from '../../ui/hooks/use-loaded.ts';

/** Fetched again whenever `stamp` changes; the old figures stay until the new ones are there. */
export const useUsageDetail = (days: UsageDays, stamp: unknown): Loaded<UsageDetail> =>
  useLoaded('usage', () => velmora.cloudUsageDetail(days), stamp);
