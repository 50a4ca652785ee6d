export interface Point {
  x: number;
  y: number;
}

export const fullTurn = Math.PI * 2;

export const clamp = (value: number, min: number, max: number): number => Math.min(max, Math.max(min, value));
export const between = (min: number, max: number): number => min + Math.random() * (max - min);
export const oneOf = <T>(choices: readonly T[]): T => choices[Math.floor(Math.random() * choices.length)];
export const distance = (a: Point, b: Point): number => Math.hypot(a.x - b.x, a.y - b.y);

/** `from` at 0, `to` at 1 and beyond: `mix(200, 400, seconds / 60)` doubles a speed within a minute. */
export const mix = (from: number, to: number, part: number): number => from + (to - from) * clamp(part, 0, 1);

/** One step towards a goal, quick at first and soft at the end. A `pace` of 10 arrives in about 0.3 seconds. */
export const glide = (value: number, goal: number, pace: number, seconds: number): number =>
  goal + (value - goal) * Math.exp(-pace * seconds);

/** From 0 to 1 with a little overshoot, for things that pop up. */
export function springy(part: number): number {
  const left = clamp(part, 0, 1) - 1;
  return 1 + 3.2 * left ** 3 + 2.2 * left ** 2;
}

/** Looks like chance between 0 and 1, but is always the same for one number: for scenery. */
export const scatter = (seed: number): number => Math.abs(Math.sin(seed * 127.1 + 3.7) * 43758.5453) % 1;

/** Starts again at 0 on reaching `length`, also for numbers below 0. */
export const wrap = (value: number, length: number): number => ((value % length) + length) % length;

export function shuffled<T>(things: readonly T[]): T[] {
  const left = [...things];
  return things.flatMap(() => left.splice(Math.floor(Math.random() * left.length), 1));
}
