import { type Game, gameHook, input, pointer } from "./kit/tova-game";
import { tune } from "./tune";

// A dot on an empty stage fills the rings it touches. It is only here to show how a game is put together:
// `start` sets the scene, `update` moves things, `draw` shows them, and `gameHook` tells how it goes.

const width = 360;
const height = 640;
const margin = 40;
const colors = { dot: "#e0825c", ring: "#9a9c9f" };

const dot = { x: 0, y: 0, toX: 0, toY: 0, swell: 0 };
let rings: { x: number; y: number; age: number }[] = [];
let score = 0;
let secondsLeft = 0;

const roundSeconds = () => 30 * tune.time.value;
const timeLeft = () => Math.max(0, secondsLeft / roundSeconds());
const radius = () => (18 + dot.swell * 26) * tune.size.value;
const within = (value: number, end: number) => Math.min(end - margin, Math.max(margin, value));
const anywhere = (end: number) => margin + Math.random() * (end - 2 * margin);
const newRing = () => ({ x: anywhere(width), y: anywhere(height - 200) + 120, age: 0 });

function steer(seconds: number): void {
  const step = 420 * seconds * tune.speed.value;
  dot.toX += (Number(input.right) - Number(input.left)) * step;
  dot.toY += (Number(input.down) - Number(input.up)) * step;
  if (input.swipe === "left") dot.toX -= 140;
  if (input.swipe === "right") dot.toX += 140;
  if (input.swipe === "up") dot.toY -= 140;
  if (input.swipe === "down") dot.toY += 140;
  if (pointer.down || pointer.tapped) Object.assign(dot, { toX: pointer.x, toY: pointer.y });
  dot.toX = within(dot.toX, width);
  dot.toY = within(dot.toY, height);
}

function move(seconds: number): void {
  const ease = 1 - Math.exp(-9 * tune.speed.value * seconds);
  dot.x += (dot.toX - dot.x) * ease;
  dot.y += (dot.toY - dot.y) * ease;
  dot.swell = input.space ? 1 : Math.max(0, dot.swell - 4 * seconds);
}

function collect(seconds: number): void {
  rings = rings.map((ring) => {
    ring.age += seconds;
    if (Math.hypot(ring.x - dot.x, ring.y - dot.y) > radius() + 14) return ring;
    dot.swell = Math.max(dot.swell, 0.5);
    gameHook.score(++score);
    return newRing();
  });
}

export const game: Game = {
  width,
  height,
  start() {
    Object.assign(dot, { x: width / 2, y: height * 0.62, toX: width / 2, toY: height * 0.62, swell: 0 });
    rings = [newRing(), newRing(), newRing()];
    score = 0;
    secondsLeft = roundSeconds();
  },
  update(seconds) {
    steer(seconds);
    move(seconds);
    collect(seconds);
    secondsLeft -= seconds;
    if (secondsLeft <= 0) gameHook.over();
  },
  draw(paint) {
    paint.lineWidth = 2;
    paint.strokeStyle = colors.ring;
    paint.setLineDash([1, 5]);
    paint.lineCap = "round";
    for (const ring of rings) {
      paint.beginPath();
      paint.arc(ring.x, ring.y, 14 * Math.min(1, ring.age * 5), 0, Math.PI * 2);
      paint.stroke();
    }
    paint.setLineDash([]);
    paint.fillStyle = colors.dot;
    paint.beginPath();
    paint.arc(dot.x, dot.y, radius(), 0, Math.PI * 2);
    paint.fill();
    paint.strokeStyle = colors.dot;
    paint.beginPath();
    paint.arc(dot.x, dot.y, radius() + 8, -Math.PI / 2, Math.PI * (2 * timeLeft() - 0.5));
    paint.stroke();
  },
};
