import { lazy, Suspense, useState } from 'react';
import { endpointMode } from '../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { isAppProject } from '../products/endpoint-kind.ts';
import { useEndpoint } from '../state/endpoint.ts';
import { useBusy } from '../state/turns.ts';
import { useDevice } from './frames/devices.ts';
import { PageFrame } from './frames/page-frame.tsx';
import { PcPreviewFrame } from './frames/pc-preview-frame.tsx';
import { PhoneFrame } from './frames/phone-frame.tsx';
import { NoFrontPage, PreviewFailed, PreviewStarting } from './loading/preview-states.tsx';
import { usePreviewSnapshots } from './loading/snapshots.ts';
import { followPage } from './page/follow-page.ts';
import { PreviewErrorBanner } from './page/preview-error-banner.tsx';
import { useFreshPage } from './page/use-fresh-page.ts';
import { usePageMessages } from './page/use-page-messages.ts';
import { closeFileView } from './preview-actions.ts';
import { usePreviewStatus } from './preview-status.ts';
import { AddEndpointLink } from './toolbar/add-endpoint-link.tsx';
import { IconChip } from './toolbar/icon-chip.tsx';
import type { PreviewPopup } from './toolbar/more-menu.tsx';
import { PreviewToolbar } from './toolbar/preview-toolbar.tsx';
import { StatusLine } from './toolbar/status-line.tsx';

const LaunchPreview = lazy(async () => ({
  default: (await import('./launch/launch-preview.tsx')).LaunchPreview,
}));
const GameTuneDock = lazy(async () => ({
  default: (await import('./tuning/game-tune-dock.tsx')).GameTuneDock,
}));
const LanQrPopup = lazy(async () => ({ default: (await import('./toolbar/lan-qr-popup.tsx')).LanQrPopup }));
const PreviewEmpty = lazy(async () => ({
  default: (await import('./loading/preview-empty.tsx')).PreviewEmpty,
}));
const BuildChip = lazy(async () => ({
  default: (await import('../builds/test-package/build-chip.tsx')).BuildChip,
}));
const ApkInstallPopup = lazy(async () => ({
  default: (await import('../builds/test-package/apk-install-popup.tsx')).ApkInstallPopup,
}));
const FileViewer = lazy(async () => ({ default: (await import('../files/file-viewer.tsx')).FileViewer }));

/** When the last turn ended while the preview ran. */
function useUpdatedAt(isReady: boolean): number | undefined {
  const busy = useBusy();
  const [seen, setSeen] = useState<{ busy: boolean; at?: number }>({ busy });
  if (seen.busy !== busy) setSeen({ busy, at: !busy && isReady ? Date.now() : seen.at });
  return seen.at;
}

/** Keyed by its endpoint, so that nothing it holds is seen with another. */
export function EndpointPreview({ project }: { project: ProjectRecord }) {
  const preview = useEndpoint('preview');
  const status = usePreviewStatus();
  const fileView = useEndpoint('fileView');
  const shown = fileView ? 'file' : status;
  const updatedAt = useUpdatedAt(status === 'ready');
  const [popup, setPopup] = useState<PreviewPopup>();
  const closePopup = () => setPopup(undefined);
  usePageMessages(followPage);

  const app = isAppProject(project);
  // Beside an app the first row is full, and the second has no address bar.
  const addLink = <AddEndpointLink project={project} />;
  return (
    <>
      <PreviewToolbar
        app={app}
        end={
          app ? (
            <Suspense>
              <BuildChip project={project} onInstall={() => setPopup('install')} />
            </Suspense>
          ) : (
            addLink
          )
        }
        onPopup={setPopup}
      >
        <StatusLine project={project} updatedAt={updatedAt} />
        {app && addLink}
        <IconChip project={project} />
      </PreviewToolbar>
      {updatedAt && <i key={updatedAt} className="flash" />}
      {shown === 'ready' && preview?.url && (
        <RunningProduct key={preview.url} project={project} url={preview.url} updatedAt={updatedAt} />
      )}
      {shown === 'starting' && <PreviewStarting projectId={project.id} />}
      {shown === 'error' && <PreviewFailed />}
      <Suspense>
        {fileView && (
          <FileViewer
            key={`${fileView.projectId}/${fileView.path}`}
            view={fileView}
            previewUrl={
              fileView.projectId === project.id && preview?.url ? new URL(preview.url).origin : null
            }
            onClose={closeFileView}
          />
        )}
        {shown === 'stopped' && <PreviewEmpty mode={endpointMode(project)} />}
        {popup === 'install' && <ApkInstallPopup project={project} onClose={closePopup} />}
        {popup === 'scan' && preview?.lanUrl && (
          <LanQrPopup
            lanUrl={preview.lanUrl}
            apiUrl={preview.apiLanUrl ?? preview.apiUrl}
            app={app}
            onClose={closePopup}
          />
        )}
      </Suspense>
    </>
  );
}

function RunningProduct({
  project,
  url,
  updatedAt,
}: {
  project: ProjectRecord;
  url: string;
  updatedAt?: number;
}) {
  const mode = endpointMode(project);
  const viewport = useEndpoint('viewport');
  const device = useDevice();
  const path = useEndpoint('previewPath') ?? '/';
  // There is nothing at `/` where the front page is elsewhere.
  const src = path === '/' ? new URL(url).href : `${new URL(url).origin}${path}`;
  usePreviewSnapshots(project.id);
  useFreshPage(project);
  return (
    <>
      <PreviewErrorBanner app={mode === 'app'} />
      {useEndpoint('hasNoFrontPage') && <NoFrontPage />}
      {mode !== 'app' && viewport === 'pc' && <PcPreviewFrame src={src} />}
      {mode !== 'app' && viewport === 'h5' && (
        <PhoneFrame device={device}>
          <PageFrame src={src} />
        </PhoneFrame>
      )}
      <Suspense>
        {mode === 'app' && (
          <LaunchPreview key={src} project={project} device={device} src={src} refreshKey={updatedAt} />
        )}
        {mode === 'game' && <GameTuneDock projectId={project.id} />}
      </Suspense>
    </>
  );
}
