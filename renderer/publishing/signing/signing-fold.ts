import type { AndroidSigning } from '../../../shared/records/product-code.ts';
import type { CloudSubmission } from '../../../shared/records/publishing/cloud-app.ts';
import type { BoardReport } from '../../../shared/records/publishing/publish-board.ts';
import { isReactNative } from '../../../shared/release/store-rows.ts';
import { isWrongKeyError } from '../../ui/errors/release-errors.ts';
import { failedOutsideCode } from '../builds/escalation.ts';

/** What the board offers about the Android signing key; `force` when the key seems to be what is wrong. */
export function signingFold(
  board: BoardReport,
  subs: readonly CloudSubmission[],
): { plan: AndroidSigning; force: boolean } | undefined {
  const { targets, androidSigning: plan } = board.source;
  const cloudMakesKey = plan === 'fresh' && isReactNative(board.source);
  if (!plan || !targets.includes('android') || cloudMakesKey) return undefined;
  const last = subs.find(({ platform }) => platform === 'android');
  const wrongKey = last?.status === 'failed' && isWrongKeyError(last.error ?? '');
  return {
    plan: wrongKey && plan === 'fresh' ? 'reset-upload-key' : plan,
    force: wrongKey || failedOutsideCode(board, 'android'),
  };
}
