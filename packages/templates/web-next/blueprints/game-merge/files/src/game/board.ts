// The crate as plain data: columns of fruit, each from the bottom up.

export interface Fruit {
  /** 0 is the smallest fruit. */
  kind: number;
  x: number;
  y: number;
  fallSpeed: number;
  /** Falls from 1 to 0 after the fruit has landed or grown. */
  wobble: number;
  /** Counts up with every move and merge: of fruits that touch, the freshest one stays and grows. */
  freshness: number;
}

export type Board = Fruit[][];

export const columns = 5;
export const rows = 6;
export const cell = 64;
export const floor = 630;
export const left = 20;

export const columnX = (column: number) => left + (column + 0.5) * cell;
export const rowY = (row: number) => floor - (row + 0.5) * cell;

/** All fruits of one kind that hang together with the one at this place. */
function groupAt(board: Board, column: number, row: number, kind: number, group: Fruit[] = []): Fruit[] {
  const fruit = board[column]?.[row];
  if (fruit?.kind !== kind || group.includes(fruit)) return group;
  group.push(fruit);
  for (const step of [-1, 1]) {
    groupAt(board, column + step, row, kind, group);
    groupAt(board, column, row + step, kind, group);
  }
  return group;
}

/** The fruits that merge next, the one that stays first; nothing when no two alike touch. */
export function nextMerge(board: Board): Fruit[] | undefined {
  return board
    .flatMap((stack, column) => stack.map((fruit, row) => groupAt(board, column, row, fruit.kind)))
    .filter((group) => group.length > 1)
    .sort((a, b) => b[0].freshness - a[0].freshness)[0];
}
