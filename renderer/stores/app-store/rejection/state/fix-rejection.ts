import type { FixRequest } from '../../../../../shared/records/publishing/publish-board.ts';
import { sendBoardAct } from '../../../../release/board/board-acts.ts';
import { loadReleaseDraft } from '../../../../release/draft/release-draft.ts';
import { velmora } from '../../../../ui/bridge.ts';
import { onWindowEvent } from '../../../../ui/hooks/window-events.ts';
import { makeJobs } from '../../../../ui/jobs.ts';
import { tickItem } from './checklist-ticks.ts';

const fixes = makeJobs();

export const useIsFixing = (projectId: string): boolean => fixes.useJob(projectId)?.state === 'running';

/** Has the board give the request to the agent. A change of the code or of the listing ticks the list under `key`. */
export const fixRejection = (projectId: string, key: string, req: FixRequest): Promise<void> =>
  fixes.run(projectId, async () => {
    const [before, changed] = await Promise.all([
      listingFingerprint(projectId),
      fixedByBoard(projectId, req),
    ]);
    const after = changed ? undefined : await listingFingerprint(projectId);
    if (changed || (before && after && before !== after)) tickItem(key, 'handled', true);
  });

/** Answers whether the code was changed. */
const fixedByBoard = (projectId: string, req: FixRequest) =>
  new Promise<boolean>((resolve) => {
    const stop = onWindowEvent('tova:reject-fix-done', (done) => {
      if (done.projectId !== projectId) return;
      stop();
      resolve(done.changed);
    });
    sendBoardAct(projectId, { kind: 'fix', req });
  });

/** Of all that the agent can rewrite in the listing. None when a part can't be read: that is no change. */
const listingFingerprint = (projectId: string): Promise<string | undefined> =>
  Promise.all([loadReleaseDraft(projectId), velmora.appStoreState(projectId)]).then(
    ([{ listing, content }, { extras }]) =>
      JSON.stringify([listing, content.reviewInstructions, extras.subtitle, extras.keywords]),
    () => undefined,
  );
