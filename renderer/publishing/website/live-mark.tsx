import type { CloudAppDetail } from '../../../shared/records/publishing/cloud-app.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { StageMark } from '../../ui/controls/tide.tsx';
import { useT } from '../../ui/language/locale.ts';

export function LiveMark({ detail }: { detail: CloudAppDetail }) {
  const t = useT(releaseMessages);
  if (detail.app.status !== 'published') return <StageMark stage="draft" label={t('publish.offline')} />;
  const behind = detail.local?.changed;
  return (
    <StageMark
      stage={behind ? 'changed' : 'live'}
      label={t(behind ? 'publish.liveChanged' : 'publish.live')}
    />
  );
}
