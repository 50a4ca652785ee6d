import './builds.css';
import { useEffect } from 'react';
import { hasOwnServer } from '../../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { isBuildRunning } from '../../../../shared/release/builds.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { useWorkInFlight } from '../../../release/cloud-app/use-work-in-flight.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { Working } from '../../../ui/controls/tide.tsx';
import { usePolling } from '../../../ui/hooks/time/use-polling.ts';
import { Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { useStore } from '../../../ui/store.ts';
import { openManage } from '../../manage/open-manage.ts';
import { dialogs } from '../../state/dialogs.ts';
import { useEndpoint } from '../../state/endpoint.ts';
import { isSignedIn, session } from '../../state/session.ts';
import { hasPublishBoard, openBoardBuild } from '../open-board.ts';
import { chipState } from './chip-state.ts';
import { changeBuildInfo, isInstallable, loadTestBuilds, useBuildInfo } from './test-builds.ts';

/** How the newest Android build stands. Builds are the owner's business. */
export function BuildChip(chip: { project: ProjectRecord; onInstall(): void }) {
  const signedIn = useStore(session, isSignedIn);
  const sync = useEndpoint('syncState');
  const role = sync?.collaboration ?? 'owner';
  return signedIn && sync && (role === 'owner' || role === 'unknown') && <OwnersChip {...chip} />;
}

function useFollowedBuilds(projectId: string) {
  const info = useBuildInfo(projectId);
  const isManaged = useStore(dialogs, ({ manage }) => manage?.projectId === projectId);
  const cloudId = info.cloud?.id;
  useEffect(() => {
    loadTestBuilds(projectId);
    return () => changeBuildInfo(projectId, { local: false });
  }, [projectId]);
  useEffect(() => {
    if (isManaged) changeBuildInfo(projectId, { seen: cloudId });
  }, [projectId, isManaged, cloudId]);
  useWorkInFlight(projectId, ({ finished, backend, phase }) => {
    // A server may go live without a build.
    if (finished || (!backend && phase !== 'failed')) changeBuildInfo(projectId, { local: !finished });
    if (finished) loadTestBuilds(projectId);
  });
  usePolling(() => loadTestBuilds(projectId), 20_000, isBuildRunning(info.cloud));
  return info;
}

function OwnersChip({ project, onInstall }: { project: ProjectRecord; onInstall(): void }) {
  const t = useT(workspaceMessages);
  const info = useFollowedBuilds(project.id);
  const chip = chipState(info);
  // The board and its note in the chat tell of a finished store build; of a test package only this chip does.
  const isToldElsewhere = hasOwnServer(project) && info.cloud?.profile !== 'preview';
  if (!chip || (chip.state === 'ready' && isToldElsewhere)) return null;
  const installable = chip.state === 'ready' && info.cloud && isInstallable(info.cloud);
  const open = () => {
    if (chip.state === 'ready') changeBuildInfo(project.id, { seen: info.cloud?.id });
    if (installable) onInstall();
    else if (hasPublishBoard(project)) openBoardBuild(project);
    else openManage();
  };
  const text = t(chip.key, { min: chip.min ?? 0 });
  return (
    <Button
      look="ghost"
      size="small"
      className={`build-chip ${chip.state}`}
      aria-label={text}
      title={`${text}\n${t(installable ? 'preview.phoneInstallHint' : 'preview.buildChipTitle')}`}
      onClick={open}
    >
      {chip.state === 'running' ? <Working /> : <Icon name={chip.state === 'ready' ? 'tick' : 'x'} />}
      <span className="tb-label">{text}</span>
    </Button>
  );
}
