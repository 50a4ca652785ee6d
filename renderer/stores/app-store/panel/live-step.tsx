import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useLoaded } from '../../../ui/hooks/use-loaded.ts';
import { useT } from '../../../ui/language/locale.ts';
import { confirm } from '../../../ui/modal/confirm.tsx';
import { Failure } from '../../../ui/notices/failure.tsx';
import { useIosRelease } from '../ios-release-context.ts';
import { ReleaseStep } from '../pieces/release-step.tsx';
import { StoreTurn } from './store-turn.tsx';

export function IosLiveStep() {
  const t = useT(releaseMessages);
  const { projectId, appStore, held, reload } = useIosRelease();
  const action = useAction((name: 'release' | 'update') =>
    velmora.appStoreAction(projectId, name).then(reload),
  );
  const version = appStore.versionString && (
    <p className="remark">{t('as.version', { v: appStore.versionString })}</p>
  );
  const title = t('as.release');
  async function release() {
    if (await confirm({ title, ok: title, body: t('as.releaseConfirm') })) action.run('release');
  }
  switch (appStore.stage) {
    case 'approved':
      return (
        <ReleaseStep
          desc={t('iosr.live.approved')}
          error={action.error}
          next={{ label: title, busy: action.busy, disabled: held, run: release }}
        />
      );
    case 'releasing':
      return (
        <StoreTurn
          sign="waiting"
          title={t('as.stage.releasing')}
          text={t('iosr.live.releasing')}
          boat={{ sail: 1 }}
        >
          {version}
        </StoreTurn>
      );
    case 'released':
      return (
        <StoreTurn
          sign="out"
          title={t('iosr.update.live')}
          text={
            appStore.update ? t('iosr.update.ready', { v: appStore.update.version }) : t('iosr.update.none')
          }
          boat={{ sail: 1, afloat: true }}
        >
          {version}
          <ReleasedThrough hosted={appStore.sharedAccount} />
          {appStore.update && (
            <div className="acts">
              <Button look="primary" busy={action.busy} disabled={held} onClick={() => action.run('update')}>
                {t('iosr.update.btn')}
              </Button>
            </div>
          )}
          <Failure error={action.error} />
        </StoreTurn>
      );
    default:
      return <ReleaseStep desc={t('iosr.live.later')} />;
  }
}

/** The cloud's own word for the account, which tells what store is really behind it. */
function ReleasedThrough({ hosted }: { hosted: boolean }) {
  const t = useT(releaseMessages);
  const { value } = useLoaded(hosted, () => velmora.storeCredList());
  const account = value?.find(({ platform, mine }) => platform === 'apple' && mine !== hosted)?.label;
  return account && <p className="remark">{t('iosr.live.account', { account })}</p>;
}
