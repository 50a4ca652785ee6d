import { burst, popText, ripple, shake } from "./kit/effects";
import { between, clamp, glide, mix } from "./kit/maths";
import { sounds, tone } from "./kit/sound";
import { gameHook, input, pointer } from "./kit/tova-game";
import { tune } from "./tune";

export const width = 360;
export const height = 720;
export const umbrellaY = 548;
export const sandY = 642;
/** Lightning hits whoever stands nearer than this. */
export const boltReach = 36;
export const boltSeconds = 0.3;

const newWorld = () => ({
  seconds: 0,
  player: { x: width / 2, goal: width / 2, bounce: 0, safe: 0 },
  coconuts: [{ x: width / 2, y: 400, isGolden: false }],
  /** `wait` counts down to the strike; below 0 the bolt is there. */
  bolts: [] as { x: number; wait: number }[],
  untilCoconut: 0,
  untilBolt: 4,
  lastDrop: width / 2,
  streak: 0,
  hits: 0,
});
export let world = newWorld();

export const umbrellaHalf = () => 46 * tune.umbrella.value;
export const multiplier = () => Math.min(5, 1 + Math.floor(world.streak / 5));
/** From 0 at the start to 1 when the storm is at its worst. */
export const storm = () => Math.min(1, world.seconds / 90);

function steer(seconds: number): void {
  const { player } = world;
  player.goal += (Number(input.right) - Number(input.left)) * 430 * seconds;
  if (pointer.down || pointer.tapped) player.goal = pointer.x;
  player.goal = clamp(player.goal, 30, width - 30);
  player.x = glide(player.x, player.goal, 18, seconds);
  player.bounce = Math.max(0, player.bounce - 4 * seconds);
  player.safe -= seconds;
}

function dropCoconut(): void {
  // Never farther from the last one than anybody can run.
  const x = between(Math.max(36, world.lastDrop - 150), Math.min(width - 36, world.lastDrop + 150));
  world.coconuts.push({ x, y: 70, isGolden: Math.random() < 0.1 });
  world.lastDrop = x;
  world.untilCoconut = mix(0.95, 0.42, storm()) / tune.speed.value;
}

function catchCoconut(x: number, isGolden: boolean): void {
  const points = (isGolden ? 50 : 10) * multiplier();
  gameHook.addScore(points);
  world.player.bounce = 1;
  if (isGolden) sounds.cheer();
  else sounds.good(world.streak % 10);
  world.streak++;
  burst({ x, y: umbrellaY }, isGolden ? ["#ffd84d", "#fff6c9"] : ["#ffffff", "#b9ec7c"], isGolden ? 22 : 9);
  popText({ x, y: umbrellaY - 34 }, `+${points}`, isGolden ? "#ffd84d" : "#ffffff");
}

function moveCoconuts(seconds: number): void {
  world.untilCoconut -= seconds;
  if (world.untilCoconut <= 0) dropCoconut();
  world.coconuts = world.coconuts.filter((coconut) => {
    coconut.y += (210 + world.seconds * 3) * tune.speed.value * seconds;
    const { x, y, isGolden } = coconut;
    if (Math.abs(y - umbrellaY - 4) < 16 && Math.abs(x - world.player.x) < umbrellaHalf() + 12) {
      catchCoconut(x, isGolden);
      return false;
    }
    if (y < sandY) return true;
    world.streak = 0;
    sounds.tick();
    burst(coconut, ["#7a4a2b", "#fffaf0", "#c9a56f"], 10, 150);
    return false;
  });
}

function gatherBolts(): void {
  const x = Math.random() < 0.6 ? world.player.x : between(40, width - 40);
  world.bolts.push({ x, wait: tune.warning.value * mix(1, 0.4, world.seconds / 150) });
  // A second bolt always leaves room to stand between the two.
  if (Math.random() < storm() - 0.2) {
    world.bolts.push({ x: x + (x < width / 2 ? 170 : -170), wait: tune.warning.value });
  }
  world.untilBolt = tune.warning.value + (mix(2.2, 0.4, storm()) * between(0.8, 1.2)) / tune.speed.value;
  tone(110, { to: 330, seconds: 0.7, wave: "triangle", volume: 0.1 });
}

function strike(x: number): void {
  shake(4);
  tone(90, { to: 30, seconds: 0.5, wave: "sawtooth", volume: 0.1 });
  ripple({ x, y: sandY }, "#fff6c9", 56);
  if (Math.abs(x - world.player.x) > boltReach || world.player.safe > 0) return;
  world.player.safe = 2;
  world.streak = 0;
  shake(12);
  sounds.hurt();
  burst({ x: world.player.x, y: umbrellaY }, ["#ffd84d", "#ffffff", "#ff6b81"], 26, 340);
  if (++world.hits >= tune.lives.value) gameHook.over();
}

function moveBolts(seconds: number): void {
  world.untilBolt -= seconds;
  if (world.untilBolt <= 0) gatherBolts();
  for (const bolt of world.bolts) {
    if (bolt.wait > 0 && bolt.wait <= seconds) strike(bolt.x);
    bolt.wait -= seconds;
  }
  world.bolts = world.bolts.filter((bolt) => bolt.wait > -boltSeconds);
}

export function start(): void {
  world = newWorld();
}

export function update(seconds: number): void {
  world.seconds += seconds;
  steer(seconds);
  moveCoconuts(seconds);
  moveBolts(seconds);
}
