import idea from "./idea.json";
import { type Game, gameHook, input, pointer } from "./kit/tova-game";
import { tune } from "./tune";

// A ready-made game: a boat catches the words of the idea. It holds the place of the real one: replace it, and
// delete idea.json.

const width = 360;
const height = 640;
const waterline = 560;
const colors = { cream: "#faf1e1", gold: "#ffd9a0", ink: "#123c42", hull: "#d9603b" };

const words = idea.words.match(/\p{Script=Han}{1,2}|[^\s\p{P}\p{Script=Han}]{1,14}/gu) ?? ["★"];
const stars = Array.from({ length: 36 }, (_, index) => ({
  x: (index * 137.5) % width,
  y: (index * index * 23) % 380,
}));
const boat = { x: width / 2, toX: width / 2, bounce: 0 };
let falling: { word: string; x: number; y: number }[] = [];
let splashes: { x: number; y: number; age: number }[] = [];
let dropped = 0;
let score = 0;
let played = 0;

const roundSeconds = () => 30 * tune.time.value;

function steer(seconds: number): void {
  boat.toX += (Number(input.right) - Number(input.left)) * 380 * seconds;
  if (pointer.down || pointer.tapped) boat.toX = pointer.x;
  boat.toX = Math.min(width - 50, Math.max(50, boat.toX));
  boat.x += (boat.toX - boat.x) * (1 - Math.exp(-10 * seconds));
  boat.bounce = Math.max(0, boat.bounce - 4 * seconds);
}

function fall(seconds: number): void {
  if (played >= dropped * 0.8) {
    // The first one is a gift.
    const place = dropped === 0 ? { x: boat.x, y: 260 } : { x: 70 + Math.random() * (width - 140), y: 70 };
    falling.push({ word: words[dropped++ % words.length] ?? "", ...place });
  }
  falling = falling.filter((piece) => {
    piece.y += (130 + 150 * (played / roundSeconds())) * tune.speed.value * seconds;
    const size = tune.size.value;
    if (piece.y < waterline - 70 * size || Math.abs(piece.x - boat.x) > 60 * size) return piece.y < waterline;
    splashes.push({ x: piece.x, y: piece.y, age: 0 });
    boat.bounce = 1;
    gameHook.score(++score);
    return false;
  });
  for (const splash of splashes) splash.age += seconds * 2;
  splashes = splashes.filter(({ age }) => age < 1);
}

function drawBoat(paint: CanvasRenderingContext2D, time: number): void {
  paint.save();
  paint.translate(boat.x, waterline + Math.sin(time * 2) * 2 + boat.bounce * 6);
  paint.rotate((boat.toX - boat.x) / 500 + Math.sin(time * 1.4) * 0.04);
  paint.scale(tune.size.value, tune.size.value);
  for (const [color, shape] of [
    [colors.cream, "M2-92v72h-48c20-18 37-42 48-72z"],
    [colors.ink, "M7-70v50h32c-6-19-17-36-32-50z"],
    [colors.hull, "M-52-15h102l-17 21h-66z"],
  ] as const) {
    paint.fillStyle = color;
    paint.fill(new Path2D(shape));
  }
  paint.restore();
}

function drawWords(paint: CanvasRenderingContext2D): void {
  paint.font = '600 17px "Instrument Sans Variable", system-ui, sans-serif';
  paint.textAlign = "center";
  paint.textBaseline = "middle";
  for (const { word, x, y } of falling) {
    const half = Math.min(66, paint.measureText(word).width / 2 + 14);
    paint.globalAlpha = Math.max(0, Math.min(1, (y - 70) / 40, (waterline - y) / 30));
    paint.fillStyle = colors.gold;
    paint.beginPath();
    paint.roundRect(x - half, y - 17, half * 2, 34, 17);
    paint.fill();
    paint.fillStyle = colors.ink;
    paint.fillText(word, x, y + 1, 112);
  }
  paint.fillStyle = colors.cream;
  for (const { x, y, age } of splashes) {
    paint.globalAlpha = 1 - age;
    paint.fillText("+1", x, y - 20 - age * 44);
  }
  paint.globalAlpha = 1;
}

export const game: Game = {
  width,
  height,
  start() {
    falling = [];
    splashes = [];
    dropped = 0;
    score = 0;
    played = 0;
  },
  update(seconds) {
    steer(seconds);
    fall(seconds);
    played += seconds;
    if (played < roundSeconds()) return;
    game.start();
    gameHook.over();
  },
  draw(paint) {
    const time = performance.now() / 1000;
    paint.fillStyle = colors.cream;
    for (const { x, y } of stars) {
      paint.globalAlpha = 0.3 + 0.25 * Math.sin(time + x);
      paint.fillRect(x, y, 1.5, 1.5);
    }
    paint.globalAlpha = 1;
    const timeLeft = 120 * Math.max(0, 1 - played / roundSeconds());
    if (played > 0) paint.fillRect((width - timeLeft) / 2, 2, timeLeft, 3);
    drawBoat(paint, time);
    drawWords(paint);
  },
};
