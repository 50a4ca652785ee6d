import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { SpinnerLine } from '../../../ui/controls/tide.tsx';
import { ReleaseErrorText } from '../../../ui/errors/release-error-text.tsx';
import { useLoaded } from '../../../ui/hooks/use-loaded.ts';
import { dateTimeLabel } from '../../../ui/labels/dates.ts';
import { sentences } from '../../../ui/labels/sentences.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Says } from '../../../ui/signs/sign.tsx';
import type { StorePanel } from '../state/use-store-panel.ts';

/** The package that would go to Google Play. The poll of a running build keeps its minutes fresh. */
export function PackageStrip({ panel }: { panel: StorePanel }) {
  const t = useT(releaseMessages);
  const { latest, storePackage, building, running } = panel;
  const forStore = latest?.platform === 'android' && latest.profile === 'production' ? latest : undefined;
  const min = Math.max(1, Math.round((Date.now() - Date.parse(forStore?.created_at ?? '')) / 60_000));
  const version = storePackage?.version_name ? `v${storePackage.version_name}` : t('store.versionUnknown');
  const ready =
    storePackage && `${version} · ${t('packages.ready')} · ${dateTimeLabel(storePackage.created_at)}`;
  return (
    <>
      <div className="line" title={useVersionHint(panel)}>
        <span className="store-kind">AAB</span>
        <b>{t('build.storeShort')}</b>
        {forStore && building ? (
          <SpinnerLine aria-live="off">{t('packages.storeBuilding', { min })}</SpinnerLine>
        ) : (
          <>
            {ready ?? t('packages.storeNone')}
            {panel.isOwner && (
              <LinkButton
                className="last"
                disabled={running}
                onClick={() => (ready ? panel.rebuild() : panel.startBuild('production'))}
              >
                {t(ready ? 'build.rebuild' : 'packages.buildNow')}
              </LinkButton>
            )}
          </>
        )}
      </div>
      {forStore?.status === 'failed' && (
        <Says
          sign="failed"
          title={t('build.failed')}
          note={forStore.error && <ReleaseErrorText raw={forStore.error} />}
        />
      )}
    </>
  );
}

function useVersionHint({ project, builds = [], latest }: StorePanel): string | undefined {
  const t = useT(releaseMessages);
  const { value: plan } = useLoaded(`${builds.length} ${latest?.status}`, () =>
    velmora.storeVersionNext(project.id),
  );
  if (!plan?.next) return undefined;
  const isFirst = !builds.some(
    (one) => one.kind !== 'update' && one.profile === 'production' && one.version_name,
  );
  const why = plan.willBump
    ? 'packages.versionBump'
    : isFirst
      ? 'packages.versionFirst'
      : 'packages.versionManual';
  // A version is only ever raised by one.
  const last = plan.next.replace(/\d+$/, (patch) => String(Number(patch) - 1));
  return sentences(t('packages.versionNext', { version: plan.next }), t(why, { last }));
}
