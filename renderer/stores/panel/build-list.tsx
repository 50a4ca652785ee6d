import { keyIn } from '../../../shared/messages/translate.ts';
import type { CloudBuild } from '../../../shared/records/publishing/cloud-app.ts';
import { isBuildRunning } from '../../../shared/release/builds.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { buildStatusKeys } from '../../release/progress/status-keys.ts';
import { LinkButton } from '../../ui/controls/button.tsx';
import { dateTimeLabel } from '../../ui/labels/dates.ts';
import { useT } from '../../ui/language/locale.ts';
import { OutsideLink } from '../../ui/links/outside-links.tsx';
import { State } from '../../ui/lists/ledger.tsx';
import { Failure } from '../../ui/notices/failure.tsx';
import { PanelSection } from '../../ui/panel/panel-section.tsx';
import type { StorePanel } from './state/use-store-panel.ts';

const marks = {
  queued: 'working',
  submitted: 'working',
  building: 'working',
  ready: 'testing',
  failed: 'failed',
  canceled: undefined,
  needs_build: undefined,
} as const;

/** The settings' section with the last ten builds. */
export function BuildList({ panel }: { panel: StorePanel }) {
  const t = useT(releaseMessages);
  const { builds, error } = panel;
  const count = builds?.length ? t('settings.buildsCount', { n: builds.length }) : t('settings.buildsNone');
  return (
    <PanelSection title={t('settings.builds')} value={builds && count}>
      <ul>
        {builds?.slice(0, 10).map((build) => (
          <BuildRow key={build.id} build={build} panel={panel} />
        ))}
      </ul>
      {!builds?.length && <p className="muted">{builds ? count : t('build.loading')}</p>}
      <Failure error={error} />
    </PanelSection>
  );
}

function BuildRow({ build, panel }: { build: CloudBuild; panel: StorePanel }) {
  const t = useT(releaseMessages);
  const { status, kind, profile, version_name, artifact_url } = build;
  const forStore = profile === 'production';
  const name = `${t(forStore ? 'build.storeShort' : 'build.previewShort')}${version_name ? ` v${version_name}` : ''}`;
  return (
    <li className="line">
      <State is={marks[status]}>{t.word(keyIn(buildStatusKeys, status))}</State>
      <small>
        {kind === 'update' ? t('build.updateKind') : name} · {dateTimeLabel(build.created_at)}
      </small>
      <span className="last acts">
        {status === 'ready' && kind !== 'update' && artifact_url && (
          <OutsideLink href={artifact_url} title={t('common.download')}>
            {t(
              build.platform === 'ios'
                ? 'common.download'
                : forStore
                  ? 'build.downloadAab'
                  : 'build.downloadApk',
            )}
          </OutsideLink>
        )}
        {panel.isOwner && (
          <LinkButton look="quiet" disabled={panel.busy} onClick={() => panel.removeBuild(build)}>
            {t(isBuildRunning(build) ? 'build.cancelBuild' : 'common.delete')}
          </LinkButton>
        )}
      </span>
    </li>
  );
}
