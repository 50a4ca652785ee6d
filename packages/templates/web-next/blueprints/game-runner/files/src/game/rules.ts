/*
 * Simulates the endless ride: the bike stays at one x while holes and satay move left towards it.
 * `update` first moves the road and lays new stretches beyond the right edge, then handles the
 * jump, and only then checks what the bike eats or hits, so the checks use this frame's positions.
 * Distances between obstacles are mostly derived from the current speed, which keeps the time to
 * react steady as the ride gets faster. `start` replaces the whole `world`.
 */
import { burst, popText, ripple, shake } from "./kit/effects";
import { between, mix, oneOf, type Point } from "./kit/maths";
import { sounds, tone } from "./kit/sound";
import { texts } from "./kit/texts";
import { gameHook, input, pointer } from "./kit/tova-game";
import { tune } from "./tune";

export const width = 360;
export const height = 720;
/** Where the wheels stand. */
export const road = { x: 74, y: 584 };

const gravity = 1750;
/** A tap this many seconds before landing still counts. */
const earlyTap = 0.14;

const newWorld = () => ({
  seconds: 0,
  travelled: 0,
  /** How far to ride until the next stretch of road is laid. */
  untilNext: 0,
  bike: { lift: 0, rise: 0, jumps: 0, wantsJump: 0, squash: 0, safe: 0 },
  holes: [] as { x: number; half: number; passed: boolean }[],
  satay: [] as Point[],
  streak: 0,
  crashes: 0,
});
export let world = newWorld();

/**
 * Grows by 2.4 per second ridden: 210 at the start, 354 after a minute, before the setting is
 * applied.
 */
const speed = () => (210 + world.seconds * 2.4) * tune.speed.value;
/**
 * At 620 a single jump peaks about 110 high and lasts about 0.71 seconds.
 */
const jumpSpeed = () => 620 * tune.jump.value;

function layHole(x: number, half: number): void {
  world.holes.push({ x, half, passed: false });
}

/** Satay along the way of a good jump whose top is at `x`. */
function layArc(x: number, higher = 0): void {
  const top = jumpSpeed() ** 2 / (2 * gravity) + higher;
  // Seconds before and after the top. The outer sticks hang 1750 * 0.19² / 2, about 32, below the
  // middle one, which follows the curve of a real jump.
  for (const moment of [-0.19, 0, 0.19]) {
    world.satay.push({ x: x + moment * speed(), y: road.y - 34 - top + (gravity * moment ** 2) / 2 });
  }
}

/** The stretches that the road is made of. Each is laid from `x` on and answers its length. */
const stretches = {
  snack(x: number) {
    for (const step of [0, 1, 2]) world.satay.push({ x: x + step * 46, y: road.y - 34 });
    return 60;
  },
  hole(x: number) {
    layHole(x, 24);
    layArc(x);
    return 0;
  },
  high(x: number) {
    layHole(x, 30);
    // Lifted 85 above a single jump's top, so it rewards the second tap.
    layArc(x + 30, 85);
    return speed() * 0.4;
  },
  wide(x: number) {
    // The hole takes 0.38 seconds to cross at the speed it was laid with, well within a jump at
    // default strength.
    layHole(x + 30, speed() * 0.19);
    layArc(x + 30);
    return 60;
  },
  pair(x: number) {
    stretches.hole(x);
    // The second hole is 0.95 seconds behind the first, so a default jump of 0.71 seconds lands in
    // between.
    layHole(x + speed() * 0.95, 26);
    return speed() * 0.95;
  },
};

function nextStretch(): keyof typeof stretches {
  if (world.seconds < 1) return "snack";
  if (world.seconds < 9) return "hole";
  if (world.seconds < 22) return oneOf(["hole", "hole", "high", "snack"]);
  // Repeated names raise the odds of that stretch.
  return oneOf(["hole", "high", "wide", "wide", "pair", "pair", "snack"]);
}

function ride(seconds: number): void {
  const step = speed() * seconds;
  world.travelled += step;
  world.untilNext -= step;
  for (const thing of [...world.holes, ...world.satay]) thing.x -= step;
  world.holes = world.holes.filter((hole) => hole.x > -140);
  if (world.untilNext > 0) return;
  // The pause is reckoned in seconds and turned into distance below, so higher speed doesn't
  // shorten it.
  const rest = mix(1.6, 0.9, world.seconds / 70) * between(1, 1.3) * tune.gap.value;
  world.untilNext = stretches[nextStretch()](width + 120) + rest * speed();
}

function jump(seconds: number): void {
  const { bike } = world;
  const asked = pointer.tapped || input.pressed === "space" || input.pressed === "up";
  // A tap is remembered briefly instead of being tested once. It fires in the first frame that
  // allows a jump, for instance right after landing.
  bike.wantsJump = asked ? earlyTap : bike.wantsJump - seconds;
  if (bike.wantsJump > 0 && bike.jumps < 2) {
    if (bike.jumps === 1) ripple({ x: road.x, y: road.y - bike.lift }, "#fff3df", 34);
    // Replaces the current speed rather than adding to it, so a second tap lifts just as well
    // while falling.
    bike.rise = jumpSpeed() * (bike.jumps === 0 ? 1 : 0.9);
    bike.wantsJump = 0;
    // The jump is counted inside this call. Without it, the limit of two jumps would no longer
    // hold.
    tone(240 + 90 * bike.jumps++, { to: 620, volume: 0.1 });
  }
  bike.rise -= gravity * seconds;
  bike.lift += bike.rise * seconds;
  bike.squash = Math.max(0, bike.squash - 6 * seconds);
  if (bike.lift > 0) return;
  if (bike.jumps > 0) {
    bike.squash = 1;
    burst(road, ["#b9a3c4", "#8b76a0"], 6, 110);
  }
  // Gravity pulls the bike under the road in each grounded frame and this puts it back.
  // `meetHoles` relies on the lift being exactly 0 here.
  bike.lift = bike.rise = bike.jumps = 0;
}

function eat(): void {
  const rider = { x: road.x, y: road.y - 36 - world.bike.lift };
  world.satay = world.satay.filter((stick) => {
    if (Math.abs(stick.x - rider.x) > 32 || Math.abs(stick.y - rider.y) > 44) return stick.x > -30;
    // The streak raises the value every 12 sticks: 10 for the first dozen, 20 for the next, and 50
    // from the 49th on. Missing a stick doesn't break it; a crash does.
    const points = 10 * Math.min(5, 1 + Math.floor(world.streak / 12));
    gameHook.addScore(points);
    sounds.good(world.streak++ % 12);
    burst(stick, ["#ffd166", "#fff3df"], 7, 150);
    popText({ x: stick.x + 24, y: stick.y - 30 }, `+${points}`, "#ffd166", 17);
    return false;
  });
}

function crash(): void {
  world.streak = 0;
  // Throws the bike out of the hole for about a third of a second. Counting that as the first jump
  // leaves one more tap in the air.
  Object.assign(world.bike, { safe: 1.8, rise: 300, jumps: 1 });
  shake(11);
  sounds.hurt();
  burst(road, ["#7fd6e8", "#ffffff", "#4a3f63"], 22, 300);
  popText({ x: road.x + 20, y: road.y - 110 }, texts()["game.ouch"], "#ff9c8a");
  if (++world.crashes >= tune.lives.value) gameHook.over();
}

function meetHoles(): void {
  for (const hole of world.holes.filter(({ passed }) => !passed)) {
    const isInside = Math.abs(hole.x - road.x) < hole.half - 2 && world.bike.lift === 0;
    // Marked once ridden into or left behind, so a hole can neither hurt nor pay twice. Rolling
    // through one while `safe` runs costs nothing but earns no points.
    hole.passed = isInside || hole.x + hole.half < road.x;
    if (isInside && world.bike.safe <= 0) crash();
    else if (hole.passed && !isInside) gameHook.addScore(5);
  }
}

export function start(): void {
  world = newWorld();
  // Gives the empty road something to collect. The distance to the next stretch is still 0, so the
  // first update lays another one.
  stretches.snack(200);
}

export function update(seconds: number): void {
  world.seconds += seconds;
  world.bike.safe -= seconds;
  ride(seconds);
  jump(seconds);
  eat();
  meetHoles();
}
