import type { StorePlatform } from '../../../../shared/records/product-code.ts';
import type { BoardReport, StoreBoardRow } from '../../../../shared/records/publish-board.ts';

/** The rows of the systems that the product can be built for. */
export const storeRows = (board: BoardReport | undefined): StoreBoardRow[] =>
  board?.rows.filter((row) => row.target !== 'web' && row.status !== 'unsupported') ?? [];

export const storeRow = (board: BoardReport | undefined, os: StorePlatform): StoreBoardRow | undefined =>
  storeRows(board).find(({ target }) => target === os);
