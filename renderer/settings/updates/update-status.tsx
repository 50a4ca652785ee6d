import { useState } from 'react';
import type { UpdaterState } from '../../../shared/bridge/areas/app.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { LinkButton } from '../../ui/controls/button.tsx';
import { useT } from '../../ui/language/locale.ts';

/** Whether this version is the newest, in a few words. */
export function UpdateStatus({ update }: { update?: UpdaterState }) {
  const t = useT(workspaceMessages);
  const [checked, setChecked] = useState<'idle' | 'checking' | 'latest' | 'failed'>('idle');
  const check = async () => {
    setChecked('checking');
    const found = await velmora.updateCheck().catch(() => 'failed' as const);
    setChecked(found === 'latest' || found === 'failed' ? found : 'idle');
  };

  if (update?.status === 'downloaded')
    return <LinkButton onClick={() => velmora.updateInstall()}>{t('update.restart')}</LinkButton>;
  if (update?.status === 'downloading')
    return t('update.downloading', { v: update.version ?? '', p: Math.round(update.percent ?? 0) });
  if (update?.status === 'available' && update.version)
    return (
      <>
        {t('update.found', { v: update.version })} ·{' '}
        <LinkButton onClick={() => velmora.updateDownload()}>{t('update.download')}</LinkButton>
      </>
    );
  if (checked === 'checking' || checked === 'latest') return t(`update.${checked}`);
  return (
    <LinkButton onClick={check}>
      {t(checked === 'failed' ? 'update.checkFailedRetry' : 'update.check')}
    </LinkButton>
  );
}
