/*
 * Paints one frame of the drum game from the state in rules.ts, which it reads but does not
 * change. Later shapes cover earlier ones, so the order is stage, dial, drum, pointer, then words
 * and hearts. Movement comes from the clock in effects and from the world's own values, such as
 * thump, which jumps to 1 on a beat and fades within a quarter of a second.
 */
import { time } from "./kit/effects";
import { fullTurn, scatter, springy, wrap } from "./kit/maths";
import {
  at,
  box,
  disc,
  fade,
  glow,
  hearts,
  label,
  mirrored,
  oval,
  ring,
  shape,
  still,
  stroke,
} from "./kit/shapes";
import { texts } from "./kit/texts";
import { dial, height, isWarmingUp, multiplier, onDial, perfectPart, width, world, zoneHalf } from "./rules";
import { tune } from "./tune";

const gold = "#ffd47a";

/** The leaf-shaped mountain of the shadow theatre. */
function gunungan(): void {
  // The foot lies at y = 0 and the tip at -190, so a turn sways the mountain about its foot.
  const outline = "M0-190Q22-130 62-76Q86-36 52 0H-52Q-86-36-62-76Q-22-130 0-190Z";
  shape("#2a0e20", outline);
  shape("#b5692f88", outline, 2);
  mirrored(() =>
    shape("#b5692f66", "M0 0V-160M0-30Q50-30 48-58Q36-68 30-54M0-72Q34-74 30-96M0-110Q16-114 14-128", 2),
  );
}

function lantern(isLit: boolean): void {
  // The cord starts 200 above the lantern. The lowest one hangs at y = 168, so its cord still
  // begins above the top edge.
  stroke("#b5692f", 1, [0, -200], [0, -14]);
  if (isLit) glow("#ffb347", 0, 0, 42 + world.thump * 14);
  oval(isLit ? "#ff9a3c" : "#5e2430", 0, 0, 12, 15);
  oval(isLit ? "#ffe9b0" : "#733039", 0, 0, 5, 14);
  for (const y of [-17, 13]) box("#b5692f", -6, y, 12, 4, 1);
}

const curtain = still({ width, height }, () => {
  box(fade(0, height, "#1c0d26", "#4d172e", "#6b2230", "#33111c"), 0, 0, width, height);
  glow("#ff8a3c", dial.x, dial.y, 270);
});

function drawStage(): void {
  curtain();
  at({ x: width / 2 }, () =>
    mirrored(() =>
      at({ x: 150, y: 690, turn: 0.1 + Math.sin(time.now * 1.3) * 0.03 + world.thump * 0.05 }, gunungan),
    ),
  );
  box("#220b16", 0, 676, width, 44);
  for (let x = 0; x < width; x += 24) at({ x, y: 676 }, () => shape("#b5692f", "M0 0H24L12 14Z"));
  // From 14 sparks at ×1 up to 42 at ×8.
  for (let spark = 0; spark < 10 + multiplier() * 4; spark++) {
    // Each spark climbs at its own speed, and wrap brings it back once it has left the top.
    const y = wrap(scatter(spark) * height - time.now * (14 + spark), height);
    disc("#ffd47a66", scatter(spark + 50) * width + Math.sin(time.now + spark) * 10, y, 1.6);
  }
  // One more lantern burns with each beat on the way to the next multiplier.
  for (let index = 0; index < 5; index++) {
    // The squared distance from the middle one makes the row sag: the heights are 124, 157, 168,
    // 157 and 124.
    const place = {
      x: 44 + index * 68 + Math.sin(time.now * 1.5 + index) * 2,
      y: 168 - (index - 2) ** 2 * 11,
    };
    // A combo of 7 leaves 7 % 5 = 2, so lanterns 0 to 2 burn. At 5 the multiplier rises and the
    // row starts again with one. Before a game begins all five are lit.
    at(place, () => lantern(world.seconds === 0 || index <= world.combo % 5));
  }
}

/**
 * The area is taller than wide because the shadow sits 9 lower and reaches y = 111.
 */
const kendang = still({ x: -104, y: -104, width: 208, height: 218 }, () => {
  disc("#00000055", 0, 9, 102);
  disc(fade(-100, 100, "#a8552a", "#5c2615"), 0, 0, 100);
  for (let lace = 0; lace < 14; lace++) {
    at({ turn: (lace / 14) * fullTurn }, () => {
      shape("#efcf96", "M-16-72 0-98 16-72", 3);
      box("#c8321f", -5, -94, 10, 6, 2);
    });
  }
  disc("#3d190f", 0, 0, 78);
  disc(fade(-72, 72, "#fdeccb", "#dfb87d"), 0, 0, 72);
  ring("#b98a4e66", 0, 0, 61, 2);
  disc("#5c2615", 0, 0, 34);
});

const track = still({ y: dial.y - 160, width, height: 320 }, () => {
  ring("#b5692f", dial.x, dial.y, dial.radius, 32);
  // Four narrower than the ring below it, which leaves a rim of 2 on either side.
  ring("#220b16", dial.x, dial.y, dial.radius, 28);
  for (let stud = 0; stud < 36; stud++)
    at(onDial((stud / 36) * fullTurn), () => disc("#b5692f77", 0, 0, 1.6));
});

function drawDial(): void {
  const { x, y, radius } = dial;
  track();
  if (world.stumble > 0) ring("#c4202f88", x, y, radius, 28);
  at(onDial(world.zone), () => glow("#ffc247", 0, 0, 84));
  // The round ends of a line add to its length.
  const arc = (color: string, half: number, line: number) => {
    // For a half of 0.46 and a line of 24, the round end takes 12 / 134, about 0.09, which leaves
    // 0.37 once the spring has settled at 1. The lower limit keeps the arc from turning inside out
    // while the zone springs open or when the perfect part is very narrow.
    const reach = Math.max(0.001, half * springy(world.sinceZone * 6) - line / 2 / radius);
    ring(color, x, y, radius, line, world.zone - reach, world.zone + reach);
  };
  arc("#ffab2e", zoneHalf(), 24);
  // The same product that update() tests, so what looks perfect and what counts as perfect change
  // together.
  arc("#fff6dc", zoneHalf() * perfectPart, 16);
}

function drawPointer(): void {
  // Seven fading dots trail on the side the pointer came from. They vanish during a stumble, when
  // it stands still.
  for (let step = 1; step < 8 && world.stumble <= 0; step++) {
    const behind = onDial(world.angle - world.direction * step * 0.05);
    at({ ...behind, opacity: 0.5 - step * 0.06 }, () => disc("#6ff0dc", 0, 0, 10 - step));
  }
  at({ ...onDial(world.angle), turn: world.angle }, () => {
    const needle = "M-26 0 6-9 22 0 6 9Z";
    shape("#1c0d26", needle, 5);
    shape(world.stumble > 0 ? "#ff6b5e" : "#6ff0dc", needle);
    disc("#ffffff", 5, 0, 3.5);
  });
}

export function draw(): void {
  drawStage();
  drawDial();
  // At a thump of 1 the drum is about 1.09 times its size; near 0.3 it dips to about 0.97, then
  // settles at 1.
  at({ ...dial, size: 1 - Math.sin(world.thump * 5) * world.thump * 0.09 }, () => {
    kendang();
    label(gold, `×${multiplier()}`, 0, 2, 30);
  });
  drawPointer();
  if (world.combo > 1) {
    label(gold, texts()["game.combo"].replace("{n}", String(world.combo)), dial.x, 626, 22 + world.thump * 6);
  } else if (world.seconds > 0 && isWarmingUp()) {
    // A world that has not started also counts as warming up, hence the check that seconds have
    // passed.
    label("#fdeccb", texts()["game.warmUp"], dial.x, 626, 15, "#33111c");
  }
  hearts(tune.lives.value - world.misses, tune.lives.value);
}
