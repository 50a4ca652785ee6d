/*
 * Runs the fruit merging game frame by frame on one mutable `world`. `update` reads the input
 * first, then moves the board on by one concern: pulling a matching group together, letting fruit
 * fall, picking the next merge, ending the game or releasing the held fruit. A merge is only
 * looked for once nothing falls, so chains play out link by link and a wanted drop waits until the
 * board is at rest. `start` replaces `world` as a whole, so a reference kept from an earlier game
 * goes stale.
 */
import { type Board, cell, columns, columnX, type Fruit, left, nextMerge, rows, rowY } from "./board";
import { fruits } from "./fruits";
import { burst, popText, ripple, shake } from "./kit/effects";
import { clamp, glide } from "./kit/maths";
import { sounds } from "./kit/sound";
import { texts } from "./kit/texts";
import { gameHook, input, pointer } from "./kit/tova-game";
import { tune } from "./tune";

export const width = 360;
export const height = 720;
export const handY = rowY(rows) - 38;

const durian = fruits.length - 1;
const mergeSeconds = 0.13;

const newFruit = (kind: number, x: number, y: number): Fruit => ({
  kind,
  x,
  y,
  fallSpeed: 0,
  wobble: 0,
  freshness: 0,
});

const newWorld = () => ({
  // Laid out so that the very first drop can set off a chain.
  board: [[3, 1], [2], [1, 0], [3], [0, 2]].map((kinds, column) =>
    kinds.map((kind, row) => newFruit(kind, columnX(column), rowY(row))),
  ) satisfies Board,
  hand: { kind: 0, next: 1, column: 2, x: columnX(2), isAiming: false, wantsDrop: false, age: 1 },
  merging: null as { group: Fruit[]; seconds: number } | null,
  drops: 0,
  moves: 0,
  chain: 0,
  biggest: 3,
});
export let world = newWorld();

function aim(seconds: number): void {
  const { hand } = world;
  const pointed = Math.floor((pointer.x - left) / cell);
  const step = Number(input.pressed === "right") - Number(input.pressed === "left");
  // A drop that waits for its turn keeps its column.
  if (!hand.wantsDrop) hand.column = clamp(pointer.moved ? pointed : hand.column + step, 0, columns - 1);
  hand.x = glide(hand.x, columnX(hand.column), 24, seconds);
  hand.age += seconds;
  // Letting go is what drops the fruit, so a finger can slide across the columns before it
  // decides.
  hand.isAiming ||= pointer.tapped;
  if ((hand.isAiming && !pointer.down) || input.pressed === "space" || input.pressed === "down") {
    Object.assign(hand, { isAiming: false, wantsDrop: true });
  }
}

function drop(): void {
  const { hand } = world;
  world.board[hand.column].push({
    ...newFruit(hand.kind, columnX(hand.column), handY),
    fallSpeed: 500,
    freshness: ++world.moves,
  });
  // With 3 kinds and 20 drops per step, drops 1 to 19 pick from kinds 0 to 2 and the 20th adds
  // kind 3. The cap keeps the two biggest kinds out of the hand.
  const kinds = Math.min(durian - 1, tune.kinds.value + Math.floor(++world.drops / tune.harder.value));
  Object.assign(hand, { kind: hand.next, next: Math.floor(Math.random() * kinds), wantsDrop: false, age: 0 });
  world.chain = 0;
}

/** Answers whether anything is still in the air. */
function fall(seconds: number): boolean {
  let isFalling = false;
  for (const stack of world.board) {
    for (const [row, fruit] of stack.entries()) {
      fruit.wobble = Math.max(0, fruit.wobble - 3 * seconds);
      if (fruit.y >= rowY(row)) continue;
      // Set before the landing check, so the frame in which the last fruit lands still counts as
      // falling.
      isFalling = true;
      // The setting scales both the gain in speed and the movement, so a value of 2 plays the same
      // fall in half the time.
      fruit.fallSpeed += 4200 * seconds * tune.fall.value;
      fruit.y += fruit.fallSpeed * seconds * tune.fall.value;
      if (fruit.y < rowY(row)) continue;
      Object.assign(fruit, { y: rowY(row), fallSpeed: 0, wobble: 0.7 });
      sounds.tick();
    }
  }
  return isFalling;
}

function cheer(fruit: Fruit, points: number): void {
  gameHook.addScore(points);
  sounds.good(fruit.kind + world.chain);
  burst(fruit, [fruits[fruit.kind].juice, "#ffffff"], 10 + fruit.kind * 3, 170 + fruit.kind * 25);
  ripple(fruit, "#ffffff", 46 + fruit.kind * 6);
  shake(fruit.kind - 2);
  popText({ x: fruit.x, y: fruit.y - 34 }, `+${points}`);
  const banner = { x: width / 2, y: 290 };
  if (fruit.kind === durian) {
    sounds.cheer();
    popText(banner, texts()["game.durian"], "#d9f26b", 48);
  } else if (world.chain > 1) {
    popText(
      { ...banner, y: 340 - world.chain * 16 },
      texts()["game.chain"].replace("{n}", String(world.chain)),
      "#ffd84d",
      26,
    );
  }
}

function merge(group: Fruit[]): void {
  const [fruit, ...others] = group;
  // Nothing is bigger than a durian: two of them leave the crate.
  const gone = fruit.kind === durian ? group : others;
  // Counts the kind before it grows: two fruits of kind 2 as the second link give 5 * 4 * 2 * 2 =
  // 80. The chain has to go up before `cheer` reads it.
  const points = 5 * 2 ** fruit.kind * group.length * ++world.chain;
  world.board = world.board.map((stack) => stack.filter((one) => !gone.includes(one)));
  Object.assign(fruit, { kind: Math.min(durian, fruit.kind + 1), wobble: 1, freshness: ++world.moves });
  world.biggest = Math.max(world.biggest, fruit.kind);
  world.merging = null;
  cheer(fruit, points);
}

function pullTogether(merging: { group: Fruit[]; seconds: number }, seconds: number): void {
  // The first fruit stays put and becomes the bigger one. Time alone ends the slide, however far
  // the others have come.
  const [goal, ...others] = merging.group;
  for (const fruit of others) {
    fruit.x = glide(fruit.x, goal.x, 20, seconds);
    fruit.y = glide(fruit.y, goal.y, 20, seconds);
  }
  merging.seconds += seconds;
  if (merging.seconds >= mergeSeconds) merge(merging.group);
}

export function start(): void {
  world = newWorld();
}

export function update(seconds: number): void {
  aim(seconds);
  if (world.merging) {
    pullTogether(world.merging, seconds);
  } else if (!fall(seconds)) {
    // Merges come before the height check, so a match can still rescue a column that has grown too
    // tall.
    const group = nextMerge(world.board);
    if (group) world.merging = { group, seconds: 0 };
    else if (world.board.some((stack) => stack.length > rows)) {
      shake(9);
      gameHook.over();
    } else if (world.hand.wantsDrop) drop();
  }
}
