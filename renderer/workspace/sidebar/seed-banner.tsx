import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { Button } from '../../ui/controls/button.tsx';
import { useT } from '../../ui/language/locale.ts';
import { Progress } from '../../ui/lists/steps.tsx';
import { useStore } from '../../ui/store.ts';
import { application } from '../state/application.ts';

/** While the packages of new websites are unpacked, or when that has failed. */
export function SeedBanner() {
  const t = useT(workspaceMessages);
  const seed = useStore(application, ({ seedStatus }) => seedStatus);
  if (seed?.status === 'error') {
    return (
      <div className="seed-banner" role="alert">
        <p>{t('seed.failed', { e: seed.error })}</p>
        <Button size="small" onClick={() => velmora.seedRetry()}>
          {t('update.retry')}
        </Button>
      </div>
    );
  }
  if (seed?.status !== 'extracting') return null;
  return (
    <div className="seed-banner">
      <p>{t('seed.preparing')}</p>
      <div title={t('seed.hint')}>
        <Progress value={Math.max(2, seed.percent) / 100} label={t('seed.preparing')} />
        {Math.round(seed.percent)}%
      </div>
    </div>
  );
}
