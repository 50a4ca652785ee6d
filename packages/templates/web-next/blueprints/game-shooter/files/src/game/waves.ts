import { between, oneOf } from "./kit/maths";

/** `sway` is how far a pest swings sideways, `spitEvery` the seconds between its mud balls. */
export const pestKinds = {
  hopper: { health: 1, radius: 15, speed: 90, sway: 24, spitEvery: 0, points: 10, color: "#ffb84d" },
  moth: { health: 1, radius: 18, speed: 120, sway: 55, spitEvery: 0, points: 20, color: "#f3d9ff" },
  beetle: { health: 4, radius: 21, speed: 58, sway: 12, spitEvery: 2, points: 50, color: "#8d6bff" },
  queen: { health: 40, radius: 44, speed: 70, sway: 110, spitEvery: 1.3, points: 500, color: "#ff5d73" },
};
export type PestKind = keyof typeof pestKinds;

export interface Pest {
  kind: PestKind;
  x: number;
  y: number;
  /** The line that it swings around. */
  lane: number;
  age: number;
  damage: number;
  untilSpit: number;
  /** Falls from 1 to 0 after a hit. */
  flinch: number;
}

function newPest(kind: PestKind, lane: number, y: number, age = 0): Pest {
  return { kind, x: lane, y, lane, age, damage: 0, untilSpit: between(0.4, 1.2), flinch: 0 };
}

/** Groups that fly together, the first of them at height `y`. */
const formations = {
  wedge: (y: number) =>
    [-2, -1, 0, 1, 2].map((place) => newPest("hopper", 180 + place * 52, y - Math.abs(place) * 36)),
  snake(y: number) {
    const lane = between(95, 265);
    return [0, 1, 2, 3].map((place) => newPest("moth", lane, y - place * 50, -place * 0.35));
  },
  guards: (y: number) => [between(50, 140), between(220, 310)].map((lane) => newPest("beetle", lane, y / 2)),
};

/** Wave 1 is the first; every fourth brings the queen. */
export function pestsOfWave(wave: number): Pest[] {
  const { wedge, snake, guards } = formations;
  const known = [wedge, snake, guards].slice(0, wave);
  const hasQueen = wave % 4 === 0;
  const count = hasQueen ? wave / 4 : 2 + Math.floor(wave / 2);
  // The newest formation leads, so that each of the first waves shows something new.
  const groups = Array.from({ length: count }, (_, index) =>
    index === 0 ? known[known.length - 1] : oneOf(known),
  );
  const pests = groups.flatMap((group, index) => group(-40 - index * 190));
  return hasQueen ? [...pests, newPest("queen", 180, -70)] : pests;
}
