import { between, clamp, fullTurn, oneOf, type Point, springy } from "./maths";
import { at, disc, label, ring } from "./shapes";

// What makes a moment felt. Call it once when something happens; it is drawn above the game and ends by itself.

interface Effect {
  age: number;
  seconds: number;
  /** `part` runs from 0 to 1. */
  draw(part: number, age: number): void;
}

const mostEffects = 160;
let effects: Effect[] = [];
let shaking = 0;

/** Seconds that run on between rounds too: for swaying, blinking and drifting. */
export const time = { now: 0 };

function add(seconds: number, draw: Effect["draw"]): void {
  if (effects.push({ age: 0, seconds, draw }) > mostEffects) effects.shift();
}

/** Crumbs fly apart and fall. */
export function burst({ x, y }: Point, colors: readonly string[], count = 12, speed = 200): void {
  for (let index = 0; index < count; index++) {
    const [angle, push] = [between(0, fullTurn), between(0.35, 1) * speed];
    const [color, size] = [oneOf(colors), between(2.5, 5.5)];
    add(between(0.4, 0.8), (part, age) => {
      const way = push * age * (1 - part / 2);
      disc(
        color,
        x + Math.cos(angle) * way,
        y + Math.sin(angle) * way + 140 * age ** 2,
        size * (1 - part ** 2),
      );
    });
  }
}

export function ripple({ x, y }: Point, color: string, radius = 50): void {
  add(0.4, (part) => ring(color, x, y, radius * (1 - (1 - part) ** 3), 0.1 + 6 * (1 - part)));
}

/** Points or a word that pop up and float away. */
export function popText({ x, y }: Point, text: string, color = "#ffffff", size = 22): void {
  add(0.9, (part) => {
    const place = { x, y: y - 36 * part, size: springy(part * 4) * Math.min(1, (1 - part) * 7) };
    at(place, () => label(color, text, 0, 0, size, "#241a2e"));
  });
}

/** 3 is a nudge, 12 a crash. People who asked their device for less motion are spared. */
export function shake(strength: number): void {
  if (!matchMedia("(prefers-reduced-motion: reduce)").matches) shaking = Math.max(shaking, strength);
}

export function ageEffects(seconds: number): void {
  time.now += seconds;
  shaking = clamp(shaking - 36 * seconds, 0, 20);
  for (const effect of effects) effect.age += seconds;
  effects = effects.filter((effect) => effect.age < effect.seconds);
}

export function drawWithEffects(size: { width: number; height: number }, drawGame: () => void): void {
  // Grown by as much as it is moved, so that no edge shows.
  const grown = (2 * shaking) / Math.min(size.width, size.height);
  const offset = (length: number) => between(-shaking, shaking) * 0.7 - (length * grown) / 2;
  at({ x: offset(size.width), y: offset(size.height), size: 1 + grown }, () => {
    at({}, drawGame);
    for (const effect of effects) effect.draw(effect.age / effect.seconds, effect.age);
  });
}
