import { lazy, Suspense } from 'react';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { hasPublishBoard, openBoardBuild } from '../../builds/open-board.ts';
import { sendMessage } from '../../sending/send-message.ts';
import { useBusy } from '../../state/turns.ts';

const AppIconChip = lazy(async () => ({
  default: (await import('../../../publishing/checkup/icon/app-icon-chip.tsx')).AppIconChip,
}));

/** The icon of an app that was made here; read again after every turn. */
export function IconChip({ project }: { project: ProjectRecord }) {
  const busy = useBusy();
  if (!hasPublishBoard(project) || project.source?.kind === 'publish') return null;
  return (
    <Suspense>
      <AppIconChip
        projectId={project.id}
        refreshKey={busy}
        busy={busy}
        onAsk={(prompt) => sendMessage(prompt, project)}
        onPublish={() => openBoardBuild(project)}
      />
    </Suspense>
  );
}
