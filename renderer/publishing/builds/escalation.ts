import type { Translate } from '../../../shared/messages/translate.ts';
import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { CloudBuild } from '../../../shared/records/publishing/cloud-app.ts';
import type { BoardReport } from '../../../shared/records/publishing/publish-board.ts';
import { storeRowOf } from '../../../shared/release/store-rows.ts';
import { cloudTexts } from '../../../shared/text/cloud-texts.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import { dateTimeLabel } from '../../ui/labels/dates.ts';
import { failureReason, failureText, isAccountFailure, rawFailure } from './build-failure.ts';
import { buildFailureStats } from './failure-stats.ts';

/** Who has to look: the person into their own store account, or the platform's team. */
export type Escalation = 'own' | 'team';

const longestLog = 1500;

/** The last build failed, and no change of the code would help. */
export function failedOutsideCode(board: BoardReport, target: StorePlatform): boolean {
  const row = storeRowOf(board, target);
  return row?.status === 'failed' && row.build !== undefined && isAccountFailure(row.build);
}

/** The same failure outside the code has come twice, so building again is no advice. */
export const isRepeatedAccountFailure = (
  board: BoardReport,
  target: StorePlatform,
  now = Date.now(),
): boolean => failedOutsideCode(board, target) && buildFailureStats(board, target, now).same;

export function escalationOf(
  board: BoardReport,
  target: StorePlatform,
  ownAccount: boolean,
  now = Date.now(),
): Escalation | undefined {
  const build = storeRowOf(board, target)?.build;
  if (!build || !isRepeatedAccountFailure(board, target, now)) return undefined;
  return ownAccount && cloudTexts.buildAccount.test(failureText(build)) ? 'own' : 'team';
}

export function escalationReportText(
  { project, os, build }: { project: string; os: StorePlatform; build: CloudBuild },
  t: Translate<'focus.h.reportBody' | `pubb.row.${StorePlatform}`>,
): string {
  const raw = rawFailure(build).trim();
  return t('focus.h.reportBody', {
    project,
    os: t(`pubb.row.${os}`),
    id: build.id,
    time: dateTimeLabel(build.finished_at || build.updated_at || build.created_at),
    reason: failureReason(build) || '—',
    raw: raw.length > longestLog ? `${cutText(raw, longestLog)}…` : raw || '—',
  });
}
