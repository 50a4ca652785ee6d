import { useState } from 'react';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import type { CloudBuild } from '../../../shared/records/publishing/cloud-app.ts';
import { usePolling } from '../../ui/hooks/time/use-polling.ts';
import { useT } from '../../ui/language/locale.ts';
import { Sign } from '../../ui/signs/sign.tsx';

const typicalMinutes = 20;
const slowMinutes = 25;

export function CloudBuildProgress({ build }: { build?: CloudBuild }) {
  const t = useT(publishMessages);
  const [now, setNow] = useState(Date.now);
  usePolling(() => setNow(Date.now()), 30_000);
  const minutes = build ? Math.floor((now - Date.parse(build.created_at)) / 60_000) : 0;
  const isQueued = build?.status === 'queued';
  const age = minutes < 1 ? t('pubb.buildingJust') : t('pubb.buildingMins', { m: minutes });
  const outlook =
    minutes >= slowMinutes ? t('pubb.buildingSlow') : t('pubb.buildingTypical', { max: typicalMinutes });
  return (
    <span className="pubb-progress">
      <Sign is="working" />
      <span>
        <b>{isQueued ? build.message || t('pubb.buildingQueued') : t('pubb.buildingCloud')}</b>
        <span className="muted"> · {isQueued ? age : `${age}, ${outlook}`}</span>
      </span>
    </span>
  );
}
