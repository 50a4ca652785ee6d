/**
 * The lines of a boat seen from the side: 1000 long, up is positive, the keel lies on the horizon at 0.
 * Each line is drawn once and stays: the uprights of the plan become frames, its long lines become the
 * seams between the planks.
 */

/** Two curves from stern to bow, as x and y in turn. */
type Line = readonly number[];

const upperEdge: Line = [0, 164, 130, 136, 270, 128, 400, 128, 620, 128, 840, 168, 1000, 242];
const lowerEdge: Line = [0, 34, 130, 6, 270, 0, 400, 0, 620, 0, 840, 14, 1000, 66];

/** Planks end one after another, like bricks in a wall. */
export const delays = [0, 0.17, 0.06, 0.22, 0.11, 0.17] as const;

const between = (share: number): Line =>
  lowerEdge.map((low, i) => Math.round((low + ((upperEdge[i] ?? low) - low) * share) * 10) / 10);

const curve = (line: Line) =>
  `M${line[0]} ${line[1]}C${line.slice(2, 8).join(' ')} ${line.slice(8).join(' ')}`;

/** The same line from bow to stern, closing the shape above it. */
function back(line: Line): string {
  const points = line.flatMap((x, i) => (i % 2 ? [] : [`${x} ${line[i + 1]}`])).reverse();
  return `L${points[0]}C${points.slice(1).join(' ')}Z`;
}

function topAt(x: number): number {
  const [line, t] = x < 400 ? [upperEdge, x / 400] : [upperEdge.slice(6), (x - 400) / 600];
  const [, a = 0, , b = 0, , c = 0, , d = 0] = line;
  return a * (1 - t) ** 3 + 3 * b * t * (1 - t) ** 2 + 3 * c * t ** 2 * (1 - t) + d * t ** 3;
}

function footAt(x: number): number {
  if (x > 742) return 242 * (1 - (1 - ((x - 742) / 258) ** 2.1) ** 0.6);
  return x < 50 ? 164 * (1 - x / 50) : 0;
}

const edges = delays.map((_, i) => between(((i + 1) / delays.length) ** 0.9));
const floor = lowerEdge.map((value, i) => (i % 2 ? -20 : value));

export const outline = `${curve(upperEdge)}C990 150 912 0 742 0H50Z`;
export const rail = curve(upperEdge);
export const keel = 'M0 164L50 0H742C912 0 990 150 1000 242';
export const mainSail = 'M452 646C346 572 178 398 92 226Q282 180 452 188Z';
export const foreSail = 'M475 600C640 512 838 366 966 262Q770 206 586 206Q560 408 475 600Z';
export const spars = 'M463 128V672M463 172Q282 164 78 212';
export const pennant = 'M463 672L378 652L463 632Z';

export const frames = Array.from({ length: 15 }, (_, i) => {
  const x = 70 + i * 61;
  return `M${x} ${footAt(x).toFixed(1)}V${topAt(x).toFixed(1)}`;
});

/** The stretch between two seams, from the lowest up. */
export const planks = edges.map((edge, i) => `${curve(edge)}${back(edges[i - 1] ?? floor)}`);

export const seams = edges.slice(0, -1).map((edge, i) => ({
  line: curve(edge),
  delay: Math.min(delays[i] ?? 0, delays[i + 1] ?? 0),
}));
