import { burst, popText, ripple, shake } from "./kit/effects";
import { clamp, glide, shuffled, wrap } from "./kit/maths";
import { sounds, tone } from "./kit/sound";
import { texts } from "./kit/texts";
import { gameHook, input, pointer } from "./kit/tova-game";
import { tune } from "./tune";

export const width = 360;
export const height = 720;
export const cardSize = { width: 76, height: 100 };

const columns = 4;
const gap = 8;
const dealSeconds = 0.6;
const snackNames = ["klepon", "onde", "lapis", "dadar", "pastel", "bolu", "ku", "cendol"] as const;
export type Snack = (typeof snackNames)[number];

export interface Card {
  snack: Snack;
  x: number;
  y: number;
  isPaired: boolean;
  /** 0 shows the back, 1 the snack. */
  flip: number;
  /** Falls from 1 to 0 after the card was paired. */
  joy: number;
}

const deal = (): Card[] =>
  shuffled([...snackNames, ...snackNames]).map((snack, index) => ({
    snack,
    x: width / 2 + ((index % columns) - (columns - 1) / 2) * (cardSize.width + gap),
    y: 222 + Math.floor(index / columns) * (cardSize.height + gap),
    isPaired: false,
    flip: 0,
    joy: 0,
  }));

const newTable = (level: number) => ({
  level,
  cards: deal(),
  /** The one or two cards that the player has turned over. */
  open: [] as Card[],
  /** Seconds since the cards were dealt, since the last one was turned, and of the time allowed. */
  age: 0,
  sinceTurn: 0,
  used: 0,
  streak: 0,
  /** The card chosen with the keys. */
  cursor: null as number | null,
});
export let world = newTable(1);

export const timeAllowed = () => Math.max(15, tune.time.value - (world.level - 1) * tune.hurry.value);
export const timeLeft = () => Math.max(0, timeAllowed() - world.used);
const isCleared = () => world.cards.every((card) => card.isPaired);

function chosenCard(): Card | undefined {
  if (pointer.tapped) {
    world.cursor = null;
    const isNear = (offset: number, size: number) => Math.abs(offset) <= (size + gap) / 2;
    return world.cards.find(
      ({ x, y }) => isNear(pointer.x - x, cardSize.width) && isNear(pointer.y - y, cardSize.height),
    );
  }
  if (!input.pressed) return undefined;
  const step = { left: -1, right: 1, up: -columns, down: columns, space: 0 }[input.pressed];
  world.cursor = wrap((world.cursor ?? -step) + step, world.cards.length);
  return input.pressed === "space" ? world.cards[world.cursor] : undefined;
}

function pair(cards: Card[], last: Card): void {
  const points = 20 * ++world.streak;
  gameHook.addScore(points);
  sounds.good(world.streak + 2);
  for (const card of cards) {
    Object.assign(card, { isPaired: true, joy: 1 });
    burst(card, ["#ffd36b", "#fff6e0", "#f58aa5"], 14);
    ripple(card, "#ffd36b", 70);
  }
  const words = `${texts()[`snack.${last.snack}`]} +${points}`;
  popText({ x: clamp(last.x, 90, width - 90), y: last.y - 44 }, words, "#ffd36b", 19);
  world.open = [];
}

function celebrate(): void {
  const bonus = Math.ceil(timeLeft()) * 5 * world.level;
  gameHook.addScore(bonus);
  sounds.cheer();
  shake(5);
  for (const card of world.cards) burst(card, ["#ffd36b", "#8fdc7a", "#f58aa5"], 6, 300);
  popText({ x: width / 2, y: 370 }, texts()["game.cleared"], "#ffffff", 40);
  popText({ x: width / 2, y: 420 }, `+${bonus}`, "#ffd36b", 32);
}

function turnOver(card: Card): void {
  // Nobody has to wait for a wrong pair to close.
  if (world.open.length === 2) world.open = [];
  if (card.isPaired || world.open.includes(card)) return;
  world.open.push(card);
  world.sinceTurn = 0;
  sounds.tick();
  if (world.open.length < 2) return;
  if (world.open[0].snack === card.snack) pair(world.open, card);
  else world.streak = 0;
  if (isCleared()) celebrate();
}

function countDown(seconds: number): void {
  const before = Math.ceil(timeLeft());
  world.used += seconds;
  if (before <= 10 && Math.ceil(timeLeft()) < before) tone(880, { seconds: 0.08, volume: 0.08 });
  if (timeLeft() === 0) gameHook.over();
}

export function start(): void {
  world = newTable(1);
}

export function update(seconds: number): void {
  world.age += seconds;
  world.sinceTurn += seconds;
  const isPeeking = tune.peek.value > 0 && world.age < dealSeconds + tune.peek.value;
  for (const [index, card] of world.cards.entries()) {
    const isShown = isPeeking && world.age > (index / world.cards.length) * dealSeconds;
    card.flip = glide(card.flip, Number(isShown || card.isPaired || world.open.includes(card)), 15, seconds);
    card.joy = Math.max(0, card.joy - 2 * seconds);
  }
  if (isCleared()) {
    if (world.sinceTurn > 1.5) world = newTable(world.level + 1);
  } else if (!isPeeking) {
    if (world.open.length === 2 && world.sinceTurn > 0.9) world.open = [];
    const card = chosenCard();
    if (card) turnOver(card);
    if (!isCleared()) countDown(seconds);
  }
}
