/*
 * Paints a frame of the shooter from `world`, which it only reads. `draw` goes from the scrolling
 * field up to the hearts: rice and dew lie below the pests, mud above them so that danger stays
 * visible, and the dragonfly covers them in turn. The field is an endless strip of four prepared
 * terraces, while pests and player add shadows, health bars and tilt around the shapes from
 * `creatures.ts`.
 */
import { dragonfly, pestLooks } from "./creatures";
import { time } from "./kit/effects";
import { clamp, fullTurn, scatter, wrap } from "./kit/maths";
import { at, box, disc, fade, glow, hearts, mirrored, oval, ring, shape, still } from "./kit/shapes";
import { height, width, world } from "./rules";
import { tune } from "./tune";
import { type Pest, pestKinds } from "./waves";

const terraceHeight = 150;
const waters = ["#2b7a6c", "#2f7f55", "#27706e", "#3b8650"];

function terrace(index: number): void {
  const bank = "M-190 0Q-110-40-10-6T190-14";
  shape(waters[index], `${bank}V190H-190Z`);
  at({ y: 8 }, () => shape("#123f3a55", bank, 14));
  shape("#6aa356", bank, 9);
  at({ y: -2 }, () => shape("#8fbf66", bank, 2.5));
  oval("#ffffff10", scatter(index) * 240 - 120, 70, 70, 14);
  // Three lines of nine plants, the middle one shifted by 16 so they don't stand in a grid.
  for (let plant = 0; plant < 27; plant++) {
    const x = (plant % 9) * 40 - 164 + (Math.floor(plant / 9) % 2) * 16;
    const y = 36 + Math.floor(plant / 9) * 36 + Math.sin(x / 55) * 11;
    at({ x, y, turn: Math.sin(x / 70 + index) * 0.16 }, () =>
      shape("#7cc46a88", "M0 0V-15M0 0Q-2-8-8-11M0 0Q2-8 8-11", 2),
    );
  }
}

/**
 * Each picture reaches from -30 to 190, although the terraces are only 150 apart. The overlap lets
 * the curved bank of the next one cover the straight lower end. Every second terrace is mirrored
 * for variety.
 */
const terraces = waters.map((_, index) =>
  still({ x: -width / 2, y: -30, width, height: 220 }, () =>
    at({ wide: index % 2 ? -1 : 1 }, () => terrace(index)),
  ),
);

function drawField(): void {
  // Grows with time, so the terraces move down and their numbers run into the negative, which is
  // why they are wrapped. At 100 moved, the loop starts with number -2 at y = -200.
  const moved = time.now * 26;
  for (
    let index = Math.floor(-moved / terraceHeight) - 1;
    index * terraceHeight + moved < height + 40;
    index++
  ) {
    at({ x: width / 2, y: index * terraceHeight + moved }, terraces[wrap(index, terraces.length)]);
  }
  box(fade(0, 130, "#0f332ecc", "#0f332e00"), 0, 0, width, 130);
}

function goldenRice(): void {
  glow("#ffd84d", 0, 0, 46);
  ring("#fff6c9", 0, 0, 22, 2);
  shape("#ffd84d", "M0 17V-8", 2);
  oval("#ffe98a", 0, -13, 3, 5.5);
  for (const y of [-6, 1, 8]) mirrored(() => oval("#ffd84d", 5, y, 3, 5.5, 0.7));
}

function drawPest({ kind, x, y, damage, flinch }: Pest): void {
  const { radius, health } = pestKinds[kind];
  oval("#0f332e44", x + 8, y + 20, radius, radius * 0.7);
  at({ x, y: y - flinch * 4, size: 1 + flinch * 0.14 }, pestLooks[kind]);
  // Pests that fall after one or two hits, and those still unhurt, get no bar.
  if (damage === 0 || health < 3) return;
  box("#2a1c33", x - radius, y - radius - 14, radius * 2, 5, 2.5);
  // At health 4, damage 1 and radius 20, the bar fills 30 of 40.
  box("#ffd84d", x - radius, y - radius - 14, radius * 2 * (1 - damage / health), 5, 2.5);
}

function drawPlayer(): void {
  const { x, y, safe, triple } = world.player;
  oval("#0f332e44", x + 10, y + 30, 22, 9);
  if (triple > 0)
    ring("#ffd84d", x, y, 44, 3, -Math.PI / 2, (triple / tune.triple.value) * fullTurn - Math.PI / 2);
  const opacity = safe > 0 ? 0.65 + 0.35 * Math.sin(time.now * 18) : 1;
  // Leans towards the goal, with the full tilt reached at 40 units of distance.
  const turn = clamp((world.goal.x - x) / 80, -0.5, 0.5);
  at({ x, y: y + Math.sin(time.now * 4) * 2, turn, opacity }, dragonfly);
}

export function draw(): void {
  drawField();
  for (const ear of world.rice) at({ ...ear, turn: Math.sin(time.now * 5) * 0.3 }, goldenRice);
  for (const { x, y, angle } of world.dew) {
    at({ x, y, turn: angle }, () => {
      // The colour follows the player's present state, so drops already in flight change with it.
      shape(world.player.triple > 0 ? "#ffe98a" : "#b8f4ff", "M-16 0 1-5A5 5 0 1 1 1 5Z");
      disc("#ffffff", 2, -1, 2.2);
    });
  }
  for (const pest of world.pests) drawPest(pest);
  for (const { x, y } of world.mud) {
    disc("#ff9a7a", x, y, 9);
    disc("#5a2418", x, y, 6.5);
  }
  drawPlayer();
  hearts(tune.lives.value - world.hits, tune.lives.value);
}
