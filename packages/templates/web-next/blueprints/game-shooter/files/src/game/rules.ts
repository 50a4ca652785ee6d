/*
 * Simulates the shooter on a single `world`: the dragonfly fires by itself, waves of pests come
 * down, and the player only steers. `update` starts a new wave when no pest is left, moves the
 * player, shots and pests, and then settles dew against pests, rice and finally hits on the
 * player. That order means a pest destroyed in a frame can't hurt in the same frame. Killed pests
 * leave rice, which brings triple shots, and `start` begins again with a fresh `world`.
 */
import { burst, popText, ripple, shake } from "./kit/effects";
import { clamp, distance, glide, type Point } from "./kit/maths";
import { sounds, tone } from "./kit/sound";
import { texts } from "./kit/texts";
import { gameHook, input, pointer } from "./kit/tova-game";
import { tune } from "./tune";
import { type Pest, pestKinds, pestsOfWave } from "./waves";

export const width = 360;
export const height = 720;

/** The dragonfly stays this far above the finger, where it can be seen. */
const aboveFinger = 56;
/** Only its body can be hit, not its wings. */
const bodyRadius = 8;
/**
 * Applies after the first ear, which already comes with the fifth pest because `untilRice` starts
 * at 5.
 */
const pestsPerRice = 12;

/** Flies straight on; an angle of 0 points right. */
export interface Shot extends Point {
  angle: number;
}

const newWorld = () => ({
  seconds: 0,
  player: { x: width / 2, y: 570, safe: 0, triple: 0, untilShot: 0 },
  goal: { x: width / 2, y: 570 },
  dew: [] as Shot[],
  mud: [] as Shot[],
  pests: [] as Pest[],
  rice: [] as Point[],
  wave: 0,
  untilRice: 5,
  hits: 0,
});
export let world = newWorld();

/**
 * Wave 1 runs at 1, wave 5 at 1.32, times the setting. It scales how pests sink and spit and how
 * fast mud flies, not the player.
 */
const pace = () => (0.92 + world.wave * 0.08) * tune.speed.value;

function steer(seconds: number): void {
  const { player, goal } = world;
  // Input moves the goal and the player glides after it, so a tap far away doesn't make the
  // dragonfly jump there.
  if (pointer.down) Object.assign(goal, { x: pointer.x, y: pointer.y - aboveFinger });
  goal.x = clamp(goal.x + (Number(input.right) - Number(input.left)) * 340 * seconds, 20, width - 20);
  goal.y = clamp(goal.y + (Number(input.down) - Number(input.up)) * 340 * seconds, 260, height - 50);
  player.x = glide(player.x, goal.x, 16, seconds);
  player.y = glide(player.y, goal.y, 16, seconds);
  player.safe -= seconds;
  player.triple -= seconds;
}

function fire(seconds: number): void {
  const { player } = world;
  player.untilShot -= seconds;
  if (player.untilShot > 0) return;
  // Adding the interval keeps the overshoot: at 5 shots per second and 0.01 too late, the next
  // wait is 0.19. The rate thus doesn't drift with the frame rate.
  player.untilShot += 1 / tune.shots.value;
  for (const spread of player.triple > 0 ? [-0.18, 0, 0.18] : [0]) {
    world.dew.push({ x: player.x, y: player.y - 22, angle: spread - Math.PI / 2 });
  }
  tone(1100, { to: 700, seconds: 0.04, volume: 0.02 });
}

/** Moves shots on and answers those still in sight. */
function fly(shots: Shot[], step: number): Shot[] {
  for (const shot of shots) {
    shot.x += Math.cos(shot.angle) * step;
    shot.y += Math.sin(shot.angle) * step;
  }
  // Shots end at y = 80, below the top edge, so pests just entering can't be picked off from afar.
  return shots.filter(({ x, y }) => x > -20 && x < width + 20 && y > 80 && y < height + 20);
}

function movePest(pest: Pest, seconds: number): void {
  const { speed, sway, spitEvery } = pestKinds[pest.kind];
  const isQueen = pest.kind === "queen";
  pest.age += seconds;
  pest.flinch = Math.max(0, pest.flinch - 7 * seconds);
  // The position is worked out anew from the lane each frame. To move a pest sideways, change
  // `lane`; a change to `x` would be lost.
  pest.x = pest.lane + Math.sin(pest.age * (isQueen ? 0.9 : 1.8)) * sway;
  // Whoever gets through hurries off and comes round again, straight at the dragonfly.
  const hurry = pest.y > world.player.y + 40 ? 3 : 1;
  // The queen stops sinking at 160 and stays there, swaying.
  if (!isQueen || pest.y < 160) pest.y += speed * pace() * hurry * seconds;
  if (pest.y > height + 30)
    Object.assign(pest, { y: -30, lane: clamp(world.player.x, sway + 20, width - sway - 20) });
  // The timer rests while a pest is too high or closer than 130 above the player, so mud leaves
  // time to dodge.
  if (!spitEvery || pest.y < 40 || pest.y > world.player.y - 130) return;
  pest.untilSpit -= seconds * pace();
  if (pest.untilSpit > 0) return;
  pest.untilSpit = spitEvery;
  const aim = Math.atan2(world.player.y - pest.y, world.player.x - pest.x);
  for (const spread of isQueen ? [-0.4, 0, 0.4] : [0])
    world.mud.push({ x: pest.x, y: pest.y, angle: aim + spread });
}

/** Answers whether the pest is still there. */
function withstandsDew(pest: Pest): boolean {
  const { health, radius, points, color } = pestKinds[pest.kind];
  const drop = world.dew.find((shot) => distance(shot, pest) < radius + 8);
  if (!drop) return true;
  // Taken out at once, so a drop hurts a single pest even where two overlap. A pest loses at most
  // one health per frame.
  world.dew = world.dew.filter((shot) => shot !== drop);
  pest.flinch = 1;
  burst(drop, ["#d6fbff"], 3, 110);
  if (++pest.damage < health) return true;
  gameHook.addScore(points);
  sounds.good(world.untilRice % 5);
  shake(Math.min(12, health));
  burst(pest, [color, "#ffffff"], radius * 0.8, radius * 11);
  ripple(pest, color, radius * 2.4);
  popText(pest, `+${points}`, "#ffffff", 16 + radius / 6);
  // Defeating the queen gives one life back, but never more than the full number.
  if (pest.kind === "queen") world.hits = Math.max(0, world.hits - 1);
  if (--world.untilRice === 0) {
    world.rice.push({ x: pest.x, y: pest.y });
    world.untilRice = pestsPerRice;
  }
  return false;
}

function gatherRice(seconds: number): void {
  const { player } = world;
  world.rice = world.rice.filter((ear) => {
    ear.y += 150 * seconds;
    if (distance(ear, player) > 44) return ear.y < height + 30;
    // Sets the time afresh rather than adding to it, so a second ear doesn't stack.
    player.triple = tune.triple.value;
    sounds.cheer();
    burst(ear, ["#ffd84d", "#fff6c9"], 20);
    popText({ x: width / 2, y: player.y - 70 }, texts()["game.triple"], "#ffd84d");
    return false;
  });
}

function takeHits(): void {
  const { player } = world;
  const isHit =
    world.mud.some((ball) => distance(ball, player) < bodyRadius + 6) ||
    world.pests.some((pest) => distance(pest, player) < bodyRadius + pestKinds[pest.kind].radius);
  if (!isHit || player.safe > 0) return;
  // Opens 2.5 seconds without further harm, since a pest that was touched stays where it is and
  // would hit again in the next frame. The mud in flight is cleared as well.
  player.safe = 2.5;
  world.mud = [];
  shake(12);
  sounds.hurt();
  burst(player, ["#ff5d3d", "#ffffff"], 24, 300);
  if (++world.hits >= tune.lives.value) gameHook.over();
}

export function start(): void {
  world = newWorld();
}

export function update(seconds: number): void {
  world.seconds += seconds;
  if (world.pests.length === 0) {
    // The wave number goes up first, since `pace` and the banner read it too; the very first
    // update therefore opens wave 1.
    world.pests = pestsOfWave(++world.wave);
    popText({ x: width / 2, y: 250 }, texts()["game.wave"].replace("{n}", String(world.wave)), "#ffffff", 36);
  }
  steer(seconds);
  fire(seconds);
  world.dew = fly(world.dew, 640 * seconds);
  world.mud = fly(world.mud, 160 * pace() * seconds);
  for (const pest of world.pests) movePest(pest, seconds);
  // The filter callback does more than test: it uses up dew, scores and drops rice, so it has to
  // run exactly once per pest and frame.
  world.pests = world.pests.filter(withstandsDew);
  gatherRice(seconds);
  takeHits();
}
