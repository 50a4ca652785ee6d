/*
 * Paints the scenery behind the runner from a single number, the distance travelled. `drawCity`
 * paints from back to front and gives each layer its own share of that distance, which creates the
 * depth. `row` repeats a piece across the screen and passes it a number, from which the piece
 * derives its height, windows or colours. Towers and shops come from short lists of prepared
 * pictures that are used in turn.
 */
import { time } from "./kit/effects";
import { scatter, wrap } from "./kit/maths";
import { at, box, disc, fade, glow, oval, shape, still, stroke } from "./kit/shapes";
import { height, width } from "./rules";

// Jakarta at dusk. The farther a row is away, the slower it passes.

const kerb = 530;
/** Muted, so that the rider and the satay stand out. */
const walls = ["#8f4666", "#3f5c7c", "#94605c", "#634585", "#823f70"];

/** An endless row: draws the pieces in sight, each with its number. */
function row(moved: number, spacing: number, y: number, piece: (index: number) => void): void {
  // Starts one piece beyond the left edge, so nothing vanishes while partly in sight. With 100
  // moved and a spacing of 44, the first number is 1 at x = -56. Numbers belong to places along
  // the street, so a piece keeps its look while it passes.
  for (let index = Math.floor(moved / spacing) - 1; index * spacing - moved < width + 50; index++) {
    at({ x: index * spacing - moved, y }, () => piece(index));
  }
}

function cloud(index: number): void {
  const y = scatter(index) * 170;
  box("#ffc9b033", 0, y, 110, 14, 7);
  box("#ffc9b033", 30, y - 14, 54, 14, 7);
}

function tower(index: number): void {
  const tall = 120 + scatter(index) * 110;
  box("#b4557c", 0, -tall, 40, tall, 2);
  if (index % 3 === 0) stroke("#b4557c", 2, [20, -tall], [20, -tall - 22]);
  // Twelve panes in three columns and four lines; those below the threshold stay dark.
  for (let pane = 0; pane < 12; pane++) {
    if (scatter(index * 13 + pane) > 0.55)
      box("#ffcf9a88", 7 + (pane % 3) * 10, 12 - tall + Math.floor(pane / 3) * 16, 5, 8);
  }
}

function monas(): void {
  glow("#ffd166", 0, -292, 36);
  shape("#74386f", "M-11-120-6-268H-12V-277H12V-268H6L11-120H50L26-98V0H-26V-98L-50-120Z");
  shape("#ffd166", "M-6-277Q-11-290 1-306Q1-296 7-290Q9-282 5-277Z");
}

function shop(index: number): void {
  const tall = 92 + Math.round(scatter(index + 0.5) * 2) * 12;
  box(walls[wrap(index, walls.length)], 0, -tall, 92, tall);
  box(fade(-tall, 0, "#35205c22", "#35205c99"), 0, -tall, 92, tall);
  at({ y: -tall }, () => shape("#55284f", "M-4 2 12-18H80L96 2Z"));
  for (const x of [14, 39, 64])
    box(scatter(index + x) > 0.4 ? "#c98a6e" : "#452a5c", x, 12 - tall, 14, 19, 3);
  box("#3a2350", 10, -42, 72, 42);
  box("#ffbf6933", 14, -40, 42, 28);
  for (let stripe = 0; stripe < 7; stripe++) {
    box(stripe % 2 ? "#9a7a9c" : walls[wrap(index + 2, walls.length)], 4 + stripe * 12, -54, 12, 16, 4);
  }
}

function lamp(): void {
  shape("#261a40", "M0 0V-150Q0-168 22-168", 4);
  glow("#ffe3a3", 26, -162, 42);
  oval("#fff3cf", 26, -164, 9, 4);
}

function bush(index: number): void {
  for (const turn of [-0.9, -0.35, 0.2, 0.8]) {
    at({ turn, size: 0.7 + scatter(index + turn) * 0.6 }, () =>
      shape("#17102a", "M0 0Q-20-40 0-72Q20-40 0 0Z"),
    );
  }
}

const skyAndRoad = still({ width, height }, () => {
  box(fade(0, 460, "#35205c", "#8c3f7d", "#ef6f64", "#ffc178"), 0, 0, width, kerb);
  glow("#ffe3a3", 170, 312, 170);
  disc("#ffe7b0", 170, 312, 58);
  box(fade(kerb, height, "#62557f", "#3b3158"), 0, kerb, width, height - kerb);
});

/**
 * The picture area must hold the tallest tower: 230 plus 22 for the mast makes 252 of 255.
 */
const towers = Array.from({ length: 11 }, (_, index) =>
  still({ y: -255, width: 40, height: 255 }, () => tower(index)),
);
/**
 * The area starts at x = -4 because the roof sticks out 4 on both sides of the 92 wide wall.
 */
const shops = Array.from({ length: 10 }, (_, index) =>
  still({ x: -4, y: -136, width: 100, height: 136 }, () => shop(index)),
);

export function drawCity(travelled: number): void {
  skyAndRoad();
  // The added time keeps the clouds drifting even when the ride stands still.
  row(travelled * 0.02 + time.now * 4, 150, 110, cloud);
  row(travelled * 0.06, 44, kerb, (index) => towers[wrap(index, towers.length)]());
  // The offset puts the first one at x = 290 when the ride begins, and the next follows 400 behind
  // it.
  row(travelled * 0.1 - 290, 400, kerb, monas);
  row(travelled * 0.45, 96, kerb, (index) => shops[wrap(index, shops.length)]());
  // Stones are half a unit wider than their spacing, so no gap shows between them. For negative
  // numbers `index % 2` gives -1, which still counts as odd.
  row(travelled, 30, kerb, (index) => box(index % 2 ? "#dcc9d2" : "#2b2145", 0, 0, 30.5, 11));
  row(travelled - 200, 380, kerb, lamp);
  row(travelled, 90, 632, () => box("#f3dcc0aa", 0, 0, 46, 5, 2));
  box("#1f1733", 0, 690, width, 30);
  // Moves faster than the road, so it reads as nearer than the bike.
  row(travelled * 1.35, 130, 730, bush);
}
