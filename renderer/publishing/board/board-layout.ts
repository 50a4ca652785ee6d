import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { BoardReport, BoardRow } from '../../../shared/records/publishing/publish-board.ts';
import { addableTarget, storeRowsOf } from '../../../shared/release/store-rows.ts';

export const hasBothSystems = (board: BoardReport): boolean => storeRowsOf(board).length > 1;

export const hasMobileTarget = ({ source }: BoardReport): boolean =>
  source.targets.some((target) => target !== 'web');

/** One card says what to do now, and the rest opens in rows; otherwise everything lies open. */
export function isFocusLayout(board: BoardReport): boolean {
  if (board.source.tova) return hasMobileTarget(board);
  return hasBothSystems(board) || addableTarget(board.source) !== undefined;
}

export function shownPlatform(board: BoardReport | undefined, chosen?: StorePlatform): StorePlatform {
  const rows = storeRowsOf(board);
  const row =
    rows.find(({ target }) => target === chosen) ??
    rows.find(({ status }) => status === 'building') ??
    rows.find(({ target }) => target === 'ios') ??
    rows[0];
  return row?.target ?? 'ios';
}

/** With two systems, the next step tells of a row that neither builds nor has failed. */
export function shownRows(
  board: BoardReport,
  { web, os, busyTarget }: { web?: 'only' | 'skip'; os: StorePlatform; busyTarget?: StorePlatform },
): BoardRow[] {
  return board.rows.filter(({ target, status }) => {
    if (target === 'web') return web !== 'skip';
    if (web === 'only' || target === busyTarget) return false;
    return !hasBothSystems(board) || (target === os && (status === 'building' || status === 'failed'));
  });
}
