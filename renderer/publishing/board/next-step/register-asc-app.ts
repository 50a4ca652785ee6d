import { readyBuildOf } from '../../../../shared/release/store-rows.ts';
import { beginWork, endWork, type RunningWork } from '../../../release/progress/running-work.ts';
import { velmora } from '../../../ui/bridge.ts';
import type { ShownBoard } from '../board-context.ts';
import { tellFailure } from '../tell-failure.tsx';

interface Registering extends Pick<ShownBoard, 'board' | 'act'> {
  project: { id: string };
  extras: Pick<ShownBoard['extras'], 'blocked' | 'reload'>;
}

/** Registers the app at Apple with the person's own account, then sends the build that waited for it. */
export async function registerAscApp({ project, board, extras, act }: Registering): Promise<void> {
  const { blocked } = extras;
  if (blocked?.code !== 'asc_app_missing' || !blocked.asc) return;
  const projectId = project.id;
  const work: RunningWork = { busy: 'submit' };
  beginWork(projectId, work);
  try {
    await velmora.storeAscCreate(projectId, { ...blocked.asc, bundleId: blocked.package });
    await velmora.submitCancelAuto(projectId, 'ios').catch(() => {}); // the submission below takes its place
  } catch (failure) {
    tellFailure(failure);
    return;
  } finally {
    endWork(projectId, work);
  }
  const build = readyBuildOf(board, 'ios');
  if (build) act({ kind: 'submit', build });
  extras.reload();
}
