import { storePlatforms } from '../products/store-platforms.ts';
import type { PublishSource, StorePlatform } from '../records/product-code.ts';
import type { BoardBuild, BoardReport, StoreBoardRow } from '../records/publishing/publish-board.ts';

/** The row of a system that the product can be built for. */
export const storeRowOf = (board: BoardReport | undefined, os: StorePlatform): StoreBoardRow | undefined =>
  storeRowsOf(board).find(({ target }) => target === os);

export const storeRowsOf = (board: BoardReport | undefined): StoreBoardRow[] =>
  board?.rows.filter((row) => row.target !== 'web' && row.status !== 'unsupported') ?? [];

export const goesTo = (board: BoardReport | undefined, os: StorePlatform): boolean =>
  Boolean(board?.source.targets.includes(os) && storeRowOf(board, os));

export function readyBuildOf(board: BoardReport, os: StorePlatform): BoardBuild | undefined {
  const row = storeRowOf(board, os);
  return row?.status === 'ready' ? row.build : undefined;
}

/** Code that can serve both systems. */
export const isReactNative = ({ stack }: PublishSource): boolean =>
  stack === 'expo' || stack === 'react-native';

/** The second system, for code that can serve both and is published for one. */
export function addableTarget(source: PublishSource): StorePlatform | undefined {
  const missing = storePlatforms.filter((os) => !source.targets.includes(os));
  return isReactNative(source) && missing.length === 1 ? missing[0] : undefined;
}
