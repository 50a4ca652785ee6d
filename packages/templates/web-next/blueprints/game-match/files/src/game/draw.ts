import { at, box, disc, fade, glow, label, oval, ring, shape, still } from "./kit/shapes";
import { texts } from "./kit/texts";
import { type Card, cardSize, height, timeAllowed, timeLeft, width, world } from "./rules";
import { snacks } from "./snacks";

/** The four petals of a batik pattern. */
function kawung(color: string): void {
  shape(color, "M0 0Q0-14 14-14Q14 0 0 0Q14 0 14 14Q0 14 0 0Q0 14-14 14Q-14 0 0 0Q-14 0-14-14Q0-14 0 0Z");
}

function bananaLeaf(): void {
  shape("#2c7d4f", "M0 0Q70-62 210 0Q70 62 0 0Z");
  shape("#4fa468", "M0 0H200M40 0 62-24M80 0 102-25M120 0 140-19M40 0 62 24M80 0 102 25M120 0 140 19", 2);
}

const drawTable = still({ width, height }, () => {
  box(fade(0, height, "#14453d", "#1b5c4c", "#0d302c"), 0, 0, width, height);
  glow("#5fae72", width / 2, 380, 300);
  for (let spot = 0; spot < 72; spot++) {
    at({ x: 30 + (spot % 6) * 60, y: 30 + Math.floor(spot / 6) * 60, size: 2 }, () => kawung("#ffffff09"));
  }
  at({ x: -40, y: 730, turn: -0.42 }, bananaLeaf);
  at({ x: 400, y: 740, turn: 3.7 }, bananaLeaf);
});

const cardArea = { x: -cardSize.width / 2, y: -cardSize.height / 2, ...cardSize };

function cardBox(color: string, inset: number, line?: number): void {
  const [across, down] = [cardSize.width - 2 * inset, cardSize.height - 2 * inset];
  box(color, -across / 2, -down / 2, across, down, 12 - inset * 0.7, line);
}

const back = still(cardArea, () => {
  cardBox("#b5482b", 0);
  cardBox("#f0bd6a", 5, 1.5);
  for (const y of [-28, 0, 28]) for (const x of [-14, 14]) at({ x, y, size: 0.88 }, () => kawung("#d9793f"));
  disc("#b5482b", 0, 0, 17);
  ring("#f0bd6a", 0, 0, 17, 1.5);
  at({ size: 0.75 }, () => kawung("#ffe2a3"));
});

function front({ snack, isPaired }: Card): void {
  cardBox(isPaired ? "#ffe9ad" : "#fff6e0", 0);
  if (isPaired) cardBox("#e8a93a", 2, 3);
  oval("#4a261818", 0, 19, 27, 6);
  at({ y: -8 }, snacks[snack]);
  label("#4a2618", texts()[`snack.${snack}`], 0, 36, 10.5);
}

function drawCard(card: Card): void {
  const isWrong = world.open.length === 2 && world.open.includes(card) && world.sinceTurn > 0.25;
  const turn = isWrong ? Math.sin(world.sinceTurn * 30) * 0.1 * (0.9 - world.sinceTurn) : 0;
  const size = 1 + Math.sin(card.flip * Math.PI) * 0.1 + Math.sin(card.joy * Math.PI) * 0.14;
  at({ x: card.x, y: card.y, turn, size, wide: Math.abs(Math.cos(card.flip * Math.PI)) }, () => {
    at({ y: 4 }, () => cardBox("#00000044", 0));
    if (card.flip > 0.5) front(card);
    else back();
  });
}

function drawTime(): void {
  const isShort = timeLeft() <= 10;
  const color = isShort ? "#ff7a66" : "#ffd36b";
  box("#00000044", 16, 130, 284, 14, 7);
  box(color, 16, 130, (284 * timeLeft()) / timeAllowed(), 14, 7);
  label(color, String(Math.ceil(timeLeft())), 325, 138, 22 + (isShort ? (timeLeft() % 1) * 8 : 0));
  label("#fff6e0", texts()["game.level"].replace("{n}", String(world.level)), width / 2, 102, 16);
}

export function draw(): void {
  drawTable();
  if (world.age > 0) drawTime();
  for (const card of world.cards) drawCard(card);
  if (world.cursor !== null) at(world.cards[world.cursor], () => cardBox("#ffffff", -3, 3));
}
