import type { StorePlatform } from '../../../../shared/records/product-code.ts';
import type { CloudBuild, SubmitTrack } from '../../../../shared/records/publishing/cloud-app.ts';
import type { BoardReport } from '../../../../shared/records/publishing/publish-board.ts';
import type { CheckRefusal } from '../../../../shared/records/publishing/publishing.ts';
import { storeRowOf } from '../../../../shared/release/store-rows.ts';
import { boardCache } from '../../../release/caches/board-cache.ts';
import { velmora } from '../../../ui/bridge.ts';
import type { FixTurnResult } from '../../fixes/fix-result.ts';
import { changeWork, type Outcomes, workOf } from './board-work.ts';
import { loadBoard, runWork, showFailure } from './run-work.ts';

const lastAndroidBuild = (board: BoardReport | undefined) => storeRowOf(board, 'android')?.build?.id;

/** Whatever has begun a build since, it had a key. */
export const isSigningDue = (board: BoardReport, { needSigning }: Outcomes): boolean =>
  needSigning !== undefined && needSigning.after === lastAndroidBuild(board);

/** What can be done on one project's board. None of it throws: a failure becomes the board's `err`. */
export function boardActions(projectId: string) {
  const show = (outcomes: Outcomes) => changeWork(projectId, outcomes);

  const showRefusal = ({ message: err, finding }: CheckRefusal) => show({ err, finding });

  async function buildOne(target: StorePlatform): Promise<boolean> {
    if (target === 'android') show({ needSigning: undefined });
    const outcome = await velmora.publishBuild(projectId, target);
    if (outcome.ok) show({ pulled: outcome.pulled || undefined });
    else if (outcome.code === 'sync_failed') show({ syncFail: { ...outcome, retry: () => build(target) } });
    else if (outcome.code === 'preflight_failed') show({ preFail: { ...outcome, target } });
    else if (outcome.code === 'check_failed') showRefusal(outcome);
    else
      show({
        needSigning: { after: lastAndroidBuild(boardCache.get(projectId)?.value) },
        note: outcome.message,
      });
    return outcome.ok;
  }

  /** Answers whether it has begun. */
  const build = async (target: StorePlatform): Promise<boolean> =>
    (await runWork(projectId, { busy: 'build', busyTarget: target }, () => buildOne(target))) ?? false;

  /** Answers whether the project now has the repository's code. */
  async function sync(retry: () => unknown): Promise<boolean> {
    const isLevel = await runWork(projectId, { busy: 'sync' }, async () => {
      const {
        status,
        pulled,
        error = '',
        needToken = false,
        conflict,
      } = await velmora.publishSync(projectId);
      if (status === 'failed') show({ syncFail: { message: error, needToken, conflict, retry } });
      else show({ pulled: pulled || undefined });
      return status !== 'failed';
    });
    return isLevel ?? false;
  }

  /** A website goes live with the repository's newest code. */
  async function goLive(start: () => void): Promise<void> {
    if (await sync(() => goLive(start))) start();
  }

  async function retryWithToken(token: string): Promise<void> {
    const { syncFail } = workOf(projectId);
    const unsaved = await velmora
      .publishSetToken(projectId, token)
      .catch((failure: unknown) => ({ failure }));
    await syncFail?.retry();
    if (unsaved) showFailure(projectId, unsaved.failure);
  }

  const check = (): Promise<void> =>
    runWork(projectId, { busy: 'check' }, async () => {
      await velmora.publishCheck(projectId);
    });

  const submit = ({ id, platform }: CloudBuild, after?: () => unknown, track?: SubmitTrack): Promise<void> =>
    runWork(projectId, { busy: 'submit' }, async () => {
      const to = track ?? (platform === 'ios' ? 'testflight' : 'internal');
      const answer = await velmora.publishSubmit(projectId, id, to);
      if ('blocked' in answer) {
        const { blocked } = answer;
        if (blocked.code === 'check_failed') showRefusal(blocked);
        else show({ note: blocked.message });
      }
      await after?.();
    });

  return {
    /** Reads the board again; what the stores know follows every new board. */
    load: () => loadBoard(projectId),
    build,
    sync,
    goLive,
    retryWithToken,
    check,
    submit,
    setTovaFix: (tovaFix: FixTurnResult | undefined) => show({ tovaFix }),
    /** The note says that there is no key, which by now may be wrong. */
    closeSigning: () => show({ needSigning: undefined, note: undefined }),
  };
}
