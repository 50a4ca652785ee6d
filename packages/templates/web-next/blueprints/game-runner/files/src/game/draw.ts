/*
 * Draws a frame of the runner out of `world` without changing it. `draw` puts down the city, then
 * potholes and satay at their positions, then the rider, so that the bike covers what it passes.
 * The single pieces are drawn around their own origin and placed with `at`; swinging, blinking and
 * exhaust come from the clock, while the wheels follow the distance ridden.
 */
import { drawCity } from "./city";
import { time } from "./kit/effects";
import { clamp, wrap } from "./kit/maths";
import { at, box, disc, glow, hearts, oval, ring, shape, stroke } from "./kit/shapes";
import { road, world } from "./rules";
import { tune } from "./tune";

function pothole(half: number): void {
  oval("#9a8bb0", 0, 0, half + 7, 17);
  oval("#120c20", 0, 0, half + 3, 14);
  oval("#3f8fb0", 0, 6, half * 0.75, 6);
  stroke("#bfeaf5", 1.5, [-half * 0.3, 5], [half * 0.1, 5]);
  at({ x: half + 4, y: -16 }, () => {
    shape("#ff7a33", "M-9 0-2-25H2L9 0H12V3H-12V0Z");
    shape("#ffffff", "M-6.5-9-4.6-16H4.6L6.5-9Z");
  });
}

function satay(): void {
  glow("#ffd166", 0, 0, 30);
  stroke("#fff0cf", 2.5, [0, -20], [0, 22]);
  for (const y of [-17, -8, 1]) {
    box("#5c2410", -8, y - 1, 16, 11, 5);
    box("#e08a36", -6.5, y, 13, 8, 4);
    stroke("#ffd9a0", 1.5, [-3, y + 2.5], [1, y + 2.5]);
  }
}

function wheel(): void {
  disc("#17102a", 0, 0, 12);
  disc("#e6dcea", 0, 0, 6.5);
  stroke("#17102a", 2, [-5, 0], [5, 0]);
}

function motorbike(): void {
  // The turn grows with the distance, about one round per 88 units, so the wheels speed up with
  // the ride. At y = -12 with radius 12 they just touch the ground line.
  for (const x of [-23, 25]) at({ x, y: -12, turn: world.travelled / 14 }, wheel);
  stroke("#cfc4d8", 3.5, [25, -12], [17, -48], [10, -49]);
  shape("#f5483a", "M-38-19Q-38-36-20-35H-6L-2-20H9L14-44H21L26-27Q37-26 38-17L17-19 12-12H-10L-14-20Z");
  box("#17102a", -32, -40, 28, 7, 3.5);
  shape("#fff3cf22", "M23-44 125-52V-6Z");
  disc("#fff3cf", 22, -43, 4);
  stroke("#27407a", 8, [-14, -41], [1, -37], [2, -23]);
  stroke("#ffd166", 4, [-8, -63], [-20, -64], [-31, -63 + 4 * Math.sin(time.now * 22)]);
  stroke("#2fc4b2", 15, [-15, -46], [-8, -59]);
  stroke("#1d9a8e", 6, [-7, -58], [2, -51], [11, -50]);
  disc("#fff3df", -3, -74, 12);
  ring("#f5483a", -3, -74, 9, 3, 2.8, 4.9);
  box("#27407a", -1, -78, 11, 8, 3.5);
}

function drawRider(): void {
  const { lift, rise, squash, safe } = world.bike;
  // The shadow stays on the road and shrinks with height: at a lift of 90 its radius goes from 38
  // to 28.
  oval("#00000044", road.x, road.y + 1, 38 - lift / 9, 5);
  // Three puffs share one cycle, a third apart, so one fades while another starts.
  for (const puff of [0, 0.33, 0.66]) {
    const age = wrap(time.now * 2.5 + puff, 1);
    at({ opacity: 1 - age }, () =>
      disc("#e6dcea88", road.x - 42 - age * 30, road.y - 14 - lift - age * 10, 2 + age * 6),
    );
  }
  const y = road.y - lift + Math.sin(time.now * 30) * 0.6;
  const opacity = safe > 0 ? 0.7 + 0.3 * Math.sin(time.now * 18) : 1;
  // Rising tips the nose up, falling tips it down, with a smaller limit for the fall.
  const turn = clamp(-rise / 1700, -0.35, 0.2);
  at({ x: road.x, y, turn, size: 1 - squash * 0.14, wide: 1 + squash * 0.28, opacity }, motorbike);
}

export function draw(): void {
  drawCity(world.travelled);
  for (const { x, half } of world.holes) at({ x, y: road.y }, () => pothole(half));
  // The position goes into the swing, so neighbouring sticks don't move in step.
  for (const { x, y } of world.satay) at({ x, y, turn: 0.5 + Math.sin(time.now * 4 + x / 60) * 0.2 }, satay);
  drawRider();
  // Lives are worked out from the crashes, so changing the setting during a ride shows at once.
  hearts(tune.lives.value - world.crashes, tune.lives.value);
}
