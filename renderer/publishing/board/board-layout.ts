import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { BoardReport } from '../../../shared/records/publishing/publish-board.ts';
import { storeRowsOf } from '../../../shared/release/store-rows.ts';

export const hasMobileTarget = ({ source }: BoardReport): boolean =>
  source.targets.some((target) => target !== 'web');

export function shownPlatform(board: BoardReport | undefined, chosen?: StorePlatform): StorePlatform {
  const rows = storeRowsOf(board);
  const row =
    rows.find(({ target }) => target === chosen) ??
    rows.find(({ status }) => status === 'building') ??
    rows.find(({ target }) => target === 'ios') ??
    rows[0];
  return row?.target ?? 'ios';
}
