import { useEffect, useRef } from 'react';
import type { UsageDays, UsageDetail } from '../../../shared/bridge/areas/cloud.ts';
import { velmora } from '../../common/bridge.ts';
import { type Loaded, useLoaded } from '../../common/hooks/use-loaded.ts';

/** Fetched again whenever `stamp` changes; the old figures stay until the new ones are there. */
export function useUsageDetail(days: UsageDays, stamp: unknown): Loaded<UsageDetail> {
  const detail = useLoaded('usage', () => velmora.cloudUsageDetail(days));
  const { reload } = detail;
  const fetchedFor = useRef(stamp);
  useEffect(() => {
    if (fetchedFor.current !== stamp) reload();
    fetchedFor.current = stamp;
  }, [stamp, reload]);
  return detail;
}
