import type { CloudAppDetail } from '../../../shared/records/publishing/cloud-app.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { StageMark } from '../../ui/controls/tide.tsx';
import { useT } from '../../ui/language/locale.ts';
import { standingOf } from './launch/moment.ts';

export const stages = { draft: 'draft', elsewhere: 'live', changed: 'changed', live: 'live' } as const;
const labels = {
  draft: 'publish.offline',
  elsewhere: 'publish.elsewhere',
  changed: 'publish.liveChanged',
  live: 'publish.live',
} as const;

export function LiveMark({ detail }: { detail: CloudAppDetail }) {
  const t = useT(releaseMessages);
  const standing = standingOf(detail);
  return <StageMark stage={stages[standing]} label={t(labels[standing])} />;
}
