import { burst, popText, ripple, shake } from "./kit/effects";
import { between, mix, type Point } from "./kit/maths";
import { note, sounds, tone } from "./kit/sound";
import { texts } from "./kit/texts";
import { gameHook, input, pointer } from "./kit/tova-game";
import { tune } from "./tune";

export const width = 360;
export const height = 720;
/** The track that the pointer runs on. Angles are in radians; 0 points right. */
export const dial = { x: width / 2, y: 440, radius: 134 };
/** The part of the zone, in its middle, that counts as perfect. */
export const perfectPart = 0.35;

const warmUpSeconds = 3.5;
/** After a miss the pointer waits, so that one slip does not cost every life. */
const stumbleSeconds = 0.9;
/** A little more than the zone counts, since a finger is always a bit late. */
const mercy = 0.06;
/** What good beats play, as steps on a scale. */
const melody = [0, 2, 3, 2, 4, 3, 5, 4, 3, 5, 6, 5, 7, 6, 4, 3];

const newWorld = () => ({
  seconds: 0,
  angle: -3.6,
  direction: 1,
  zone: 0.5,
  sinceZone: 1,
  beats: 0,
  combo: 0,
  misses: 0,
  stumble: 0,
  /** Falls from 1 to 0 after a beat. */
  thump: 0,
});
export let world = newWorld();

const speed = () => (mix(1.9, 3.6, world.beats / 50) + world.beats * 0.008) * tune.speed.value;
export const zoneHalf = () => mix(0.46, 0.25, world.beats / 60) * tune.zone.value;
export const multiplier = () => Math.min(8, 1 + Math.floor(world.combo / 5));
export const isWarmingUp = () => world.seconds < warmUpSeconds;

export const onDial = (angle: number): Point => ({
  x: dial.x + Math.cos(angle) * dial.radius,
  y: dial.y + Math.sin(angle) * dial.radius,
});

/** The pointer turns round, and the next zone lies ahead of it. */
function placeZone(): void {
  world.direction *= -1;
  world.zone = world.angle + world.direction * (zoneHalf() + between(1.2, 2.6));
  world.sinceZone = 0;
}

function hit(isPerfect: boolean): void {
  world.combo++;
  const points = (isPerfect ? 20 : 10) * multiplier();
  gameHook.addScore(points);
  tone(world.direction > 0 ? 150 : 230, { to: 60, seconds: 0.22, volume: 0.5 });
  tone(note(melody[world.beats++ % melody.length]), { seconds: isPerfect ? 0.9 : 0.4, volume: 0.12 });
  world.thump = 1;
  shake(isPerfect ? 5 : 2);
  ripple(dial, "#ffd47a", 190);
  burst(onDial(world.angle), ["#ffd47a", "#fff6dc", "#ff8a4c"], isPerfect ? 24 : 10, 260);
  const words = isPerfect ? `${texts()["game.perfect"]} +${points}` : `+${points}`;
  popText({ x: dial.x, y: dial.y - 172 }, words, isPerfect ? "#ffd47a" : "#ffffff", 24);
  placeZone();
}

function miss(reason: "game.early" | "game.late"): void {
  popText({ x: dial.x, y: dial.y - 172 }, texts()[reason], "#ff9c8a");
  world.combo = 0;
  if (isWarmingUp()) {
    sounds.tick();
    if (reason === "game.late") placeZone();
    return;
  }
  world.stumble = stumbleSeconds;
  shake(10);
  sounds.hurt();
  if (++world.misses >= tune.lives.value) gameHook.over();
}

export function start(): void {
  world = newWorld();
}

export function update(seconds: number): void {
  world.seconds += seconds;
  world.sinceZone += seconds;
  world.thump = Math.max(0, world.thump - 4 * seconds);
  if (world.stumble > 0) {
    world.stumble -= seconds;
    if (world.stumble <= 0) placeZone();
    return;
  }
  // Judged where the player saw the pointer, before it moves on.
  const past = (world.angle - world.zone) * world.direction;
  const reach = zoneHalf() + mercy;
  if (past > reach) miss("game.late");
  else if (!pointer.tapped && input.pressed !== "space") world.angle += world.direction * speed() * seconds;
  else if (past < -reach) miss("game.early");
  else hit(Math.abs(past) <= zoneHalf() * perfectPart);
}
