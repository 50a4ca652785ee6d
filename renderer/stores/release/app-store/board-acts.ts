import type { StorePlatform } from '../../../../shared/records/product-code.ts';
import type { CheckResult, FixRequest } from '../../../../shared/records/publishing/publish-board.ts';
import { tellWindow } from '../../../common/hooks/window-events.ts';

/** What a store's screen can ask of the publish board. */
export type BoardAct = { kind: 'fix'; req: FixRequest } | { kind: 'build'; target: StorePlatform };

export const sendBoardAct = (projectId: string, act: BoardAct): void =>
  tellWindow('tova:publish-board-act', { projectId, act });

/** Nothing unless the check has failed and the agent can put it right. */
export function checkFixRequest(check: CheckResult | undefined, id: string): FixRequest | undefined {
  const item = check?.items.find((one) => one.id === id && one.status === 'fail');
  if (!item?.fix?.aiFixable) return undefined;
  return { id, title: item.title, detail: item.detail, howTo: item.fix.howTo, files: item.fix.files };
}
