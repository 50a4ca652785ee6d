import { drawBeach, drawPalms } from "./beach";
import { time } from "./kit/effects";
import { clamp } from "./kit/maths";
import { at, box, disc, fade, glow, hearts, label, mirrored, oval, ring, shape, stroke } from "./kit/shapes";
import { shownState } from "./kit/tova-game";
import { boltReach, boltSeconds, multiplier, sandY, storm, umbrellaHalf, umbrellaY, world } from "./rules";
import { tune } from "./tune";

function coconut(isGolden: boolean): void {
  if (isGolden) glow("#ffd84d", 0, 0, 44);
  disc("#fff6dd", 0, 0, 17.5);
  disc(isGolden ? "#e8a020" : "#6b3d22", 0, 0, 16);
  disc(isGolden ? "#ffd84d" : "#9a6238", -1.5, -1.5, 13.5);
  ring("#ffffff55", 0, 0, 11, 2, 3.4, 4.4);
  mirrored(() => disc("#3a2012", 4, 0, 2.2));
  disc("#3a2012", 0, 6, 2.2);
}

function warning(wait: number): void {
  at({ opacity: clamp(1.25 - wait * 0.7, 0.4, 1) }, () => {
    box(fade(0, sandY, "#fff08acc", "#fff08a55", "#fff08aaa"), -boltReach, 0, boltReach * 2, sandY);
    oval("#ff7a45aa", 0, sandY, boltReach, 9);
  });
  at({ y: 420, size: 1.1 + Math.sin(time.now * 14) * 0.1 }, () => {
    const sign = "M0-23 22 16H-22Z";
    shape("#ff5a45", sign, 7);
    shape("#ffe66d", sign);
    shape("#16283f", "M3-11-7 4H-1L-3 14 7 0H1Z");
  });
}

function lightning(): void {
  const zigzag = "M0 40-16 150 14 210-18 330 16 390-12 510 10 560 0 642";
  shape("#ffe66d44", zigzag, 34);
  shape("#ffe66d", zigzag, 12);
  shape("#ffffff", zigzag, 6);
}

/** Held upside down, as a bowl. */
function umbrella(): void {
  shape("#fdf6e3", "M0 10V-24Q0-32 6-32T12-25", 3);
  oval("#9c2842", 0, 0, 46, 7);
  stroke("#fdf6e3", 3, [0, 4], [0, -8]);
  shape("#f5506e", "M-46 0Q0 13 46 0Q38 33 0 35Q-38 33-46 0Z");
  mirrored(() => shape("#fdf6e3", "M10 6.2Q20 5.6 29 4Q24 29 0 35Q10 22 10 6.2Z"));
}

function child(stride: number, isHurt: boolean): void {
  stroke("#8a5232", 6, [-5, -14], [-6 + stride, -2]);
  stroke("#8a5232", 6, [5, -14], [6 - stride, -2]);
  mirrored(() => stroke("#ffc93c", 6, [9, -31], [18, -44], [16, -62]));
  shape("#ffc93c", "M-10-36H10L15-11H-15Z");
  disc("#ffc93c", 0, -46, 14);
  disc("#c98a5a", 0, -44, 10.5);
  mirrored(() => disc("#2a1810", 4, -46, isHurt ? 2.4 : 1.5));
  if (isHurt) disc("#2a1810", 0, -39, 2.5);
  else ring("#2a1810", 0, -43, 4, 1.3, 0.5, 2.6);
}

function drawPlayer(): void {
  const { x, goal, bounce, safe } = world.player;
  const lean = clamp((goal - x) / 110, -0.3, 0.3);
  oval("#00000030", x, sandY, 26, 5);
  at({ x, opacity: safe > 0 ? 0.7 + 0.3 * Math.sin(time.now * 18) : 1 }, () => {
    at({ y: sandY, turn: lean / 2 }, () => child(Math.sin(x / 9) * lean * 30, safe > 0));
    const dip = Math.sin(bounce * Math.PI) * 7;
    at({ x: lean * 26, y: umbrellaY + dip, turn: lean, wide: umbrellaHalf() / 46 + dip / 50 }, umbrella);
  });
  if (multiplier() > 1) label("#ffd84d", `×${multiplier()}`, x, sandY + 26, 20 + bounce * 6, "#16283f");
}

export function draw(): void {
  drawBeach(storm());
  for (const { x, wait } of shownState().alive ? world.bolts : []) {
    if (wait > 0) at({ x }, () => warning(wait));
    else at({ x, opacity: 1.4 + (1.4 * wait) / boltSeconds }, lightning);
  }
  for (const { x, y, isGolden } of world.coconuts) {
    oval("#00000022", x, sandY, y / 40, y / 160);
    at({ x, y, turn: y / 70 + x }, () => coconut(isGolden));
  }
  drawPlayer();
  drawPalms();
  hearts(tune.lives.value - world.hits, tune.lives.value);
}
