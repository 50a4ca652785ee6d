import { fullTurn } from "./kit/maths";
import { at, disc, mirrored, oval, ring, shape, still } from "./kit/shapes";

/** Repeats something all around the middle. */
function around(count: number, draw: () => void): void {
  for (let index = 0; index < count; index++) at({ turn: (index / count) * fullTurn }, draw);
}

function body(color: string, shade: string, across = 26, down = 26): void {
  oval(shade, 0, 0, across, down);
  oval(color, -1.5, -2, across - 3, down - 3);
  oval("#ffffff66", -across * 0.45, -down * 0.52, 5.5, 3, -0.7);
}

const leaf = () => shape("#3f9b45", "M0-23Q6-37 20-30Q13-19 0-23Z");

function rambutan(): void {
  around(16, () => shape("#c9352f", "M0-22Q4-29 0-34", 3));
  body("#f5513f", "#c9352f");
}

function mangosteen(): void {
  body("#9a56ad", "#6a3382");
  for (const x of [-11, 11, 0]) oval("#79bd4a", x, -22, 8, 6, x / 20);
  shape("#4c8a35", "M0-24 2-33", 4);
}

function orange(): void {
  body("#ffa22b", "#e87812");
  leaf();
}

function starfruit(): void {
  const star = "M0-25 8-10 25-7 13 6 16 23 0 15-16 23-13 6-25-7-8-10Z";
  shape("#e0b012", star, 10);
  shape("#ffe14d", star, 5);
  shape("#ffe14d", star);
}

function dragonFruit(): void {
  mirrored(() => shape("#7cc94f", "M0-32 7-22 17-29 17-16 29-14 23-2 30 7 18 16 0 0Z"));
  body("#ff5fa2", "#d6317c", 23, 26);
}

function coconut(): void {
  body("#9a6238", "#6b3d22", 27, 27);
  oval("#fffaf0", 0, -17, 18, 8);
  oval("#bfe8ee", 0, -16, 12, 4.5);
}

function watermelon(): void {
  body("#4cc267", "#1f8447", 28, 28);
  mirrored(() => shape("#1f8447", "M5-26Q10-19 10-12M14-22Q30 0 14 22M5 26Q9 21 10 16", 3.5));
}

function durian(): void {
  around(16, () => shape("#7d8f22", "M-6-22 0-31 6-22Z"));
  body("#cdd44e", "#9aab2e", 25, 25);
  around(10, () => shape("#8c9c27", "M-3-17 0-22 3-17", 1.5));
  shape("#ffb61f", "M-11-22-13-35-6-29 0-38 6-29 13-35 11-22Z");
}

/** From the smallest to the biggest. Each is drawn around (0, 0), about 56 wide, and then brought to its size. */
export const fruits = [
  { draw: rambutan, size: 0.62, juice: "#f5513f" },
  { draw: mangosteen, size: 0.76, juice: "#9a56ad" },
  { draw: orange, size: 0.85, juice: "#ffa22b" },
  { draw: starfruit, size: 0.95, juice: "#ffe14d" },
  { draw: dragonFruit, size: 1.02, juice: "#ff5fa2" },
  { draw: coconut, size: 1.08, juice: "#bfe8ee" },
  { draw: watermelon, size: 1.12, juice: "#4cc267" },
  { draw: durian, size: 1.2, juice: "#cdd44e" },
];

const bodies = fruits.map(({ draw, size }) =>
  still({ x: -48, y: -48, width: 96, height: 96 }, () => at({ size }, draw)),
);

export function drawFruit(kind: number, hasEyesShut = false): void {
  bodies[kind]();
  at({ size: fruits[kind].size }, () => {
    mirrored(() => {
      oval("#33200f", 8, 0, 2.8, hasEyesShut ? 0.9 : 3.4);
      if (!hasEyesShut) disc("#ffffff", 8, -1.2, 1);
      oval("#ffffff40", 14, 6, 3.6, 2.4);
    });
    ring("#33200f", 0, 4, 4.5, 1.9, 0.4, 2.75);
  });
}
