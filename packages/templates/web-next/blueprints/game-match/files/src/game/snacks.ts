import { scatter } from "./kit/maths";
import { at, box, disc, oval, shape, stroke } from "./kit/shapes";
import type { Snack } from "./rules";

/** A ball sprinkled with coconut or sesame. */
function ball(color: string, shade: string, x: number, y: number, radius: number): void {
  disc(shade, x, y, radius);
  disc(color, x - 1, y - 1.5, radius - 2);
  for (let seed = 1; seed < radius * 1.3; seed++) {
    const far = Math.sqrt(seed / (radius * 1.3)) * (radius - 3);
    oval(
      "#fffbea",
      x + Math.cos(seed * 2.4) * far,
      y + Math.sin(seed * 2.4) * far,
      1.9,
      0.9,
      scatter(seed) * 3,
    );
  }
}

function roll(): void {
  box("#3f9142", -26, -9, 52, 18, 9);
  box("#8fd16a", -25, -9, 48, 14, 7);
  oval("#c4eb9c", 20, 0, 7, 9);
  oval("#7a4420", 20, 0, 4, 5.5);
}

/** Each snack, drawn around (0, 0) and about 56 wide. */
export const snacks: Record<Snack, () => void> = {
  klepon() {
    ball("#3fae5a", "#24803f", 0, -10, 14);
    ball("#3fae5a", "#24803f", -13, 10, 14);
    ball("#3fae5a", "#24803f", 13, 10, 14);
  },
  onde: () => ball("#e39b38", "#b96f1f", 0, 0, 24),
  lapis() {
    for (const [layer, color] of ["#f0527f", "#ffffff", "#9b62c9", "#ffffff", "#f0527f"].entries()) {
      box(color, -24, -12 + layer * 7, 38, 7.5);
    }
    shape("#ff8fb0", "M-24-12-12-22H26L14-12Z");
    shape("#b83a68", "M14-12 26-22V13L14 23.5Z");
  },
  dadar() {
    at({ x: -2, y: -9, turn: -0.4 }, roll);
    at({ x: 2, y: 11, turn: -0.4 }, roll);
  },
  pastel() {
    for (let crimp = 0; crimp < 9; crimp++)
      disc("#d9962e", Math.cos(crimp * 0.393) * 24, 10 - Math.sin(crimp * 0.393) * 25, 5.5);
    shape("#f7cf62", "M-24 14C-26-22 26-22 24 14Q0 20-24 14Z");
    shape("#fff0b8", "M-14 2Q-11-6-3-7", 3);
  },
  bolu() {
    for (const x of [-14, 14]) disc("#b07be0", x, -4, 13);
    disc("#cfa3f2", 0, -13, 14);
    shape("#fffaf2", "M0 4-14-13-2-7 0-22 3-7 15-13Z");
    shape("#e6cfa6", "M-22 2H22L16 25H-16Z");
    for (const x of [-12, -4, 4, 12]) stroke("#c4a674", 1.5, [x * 1.2, 5], [x, 22]);
  },
  ku() {
    at({ turn: 0.15 }, () => box("#3f9142", -27, -22, 54, 46, 6));
    oval("#b81f22", 0, 1, 23, 19);
    oval("#ee3f35", 0, -1, 21, 17);
    shape(
      "#b81f22",
      "M-5-8H5L10-1 5 6H-5L-10-1ZM-5-8-9-14M5-8 9-14M10-1H18M-10-1H-18M5 6 9 12M-5 6-9 12",
      1.6,
    );
  },
  cendol() {
    stroke("#f0527f", 3.5, [4, -10], [9, -29], [17, -31]);
    shape("#8ccfe0", "M-20-21H20L15 27H-15Z");
    shape("#fffaf0", "M-16.5-15H16.5L13.5 13H-13.5Z");
    shape("#7a4420", "M-13.6 12H13.6L12.5 24H-12.5Z");
    shape("#3fae5a", "M-10-7q4 5 8 1M3-9q6 1 6 6M-9 3q2 6 7 5M3 3q3 4 6 3", 3.2);
  },
};
