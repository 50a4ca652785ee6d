import { fullTurn } from "./maths";

// Short words for drawing inside a game's `draw`. The colour always comes first.

type Color = string | CanvasGradient;

let paint: CanvasRenderingContext2D;
/** Pixels of the canvas for one point of the game. */
let sharpness = 1;
const paths = new Map<string, Path2D>();

export function drawOn(canvas: CanvasRenderingContext2D, scale: number): void {
  paint = canvas;
  sharpness = scale;
  paint.lineCap = "round";
  paint.lineJoin = "round";
}

/** Fills what was traced, or outlines it when a line width is given. */
function finish(color: Color, line?: number): void {
  if (line) {
    paint.strokeStyle = color;
    paint.lineWidth = line;
    paint.stroke();
  } else {
    paint.fillStyle = color;
    paint.fill();
  }
}

export function oval(color: Color, x: number, y: number, across: number, down: number, turn = 0): void {
  paint.beginPath();
  paint.ellipse(x, y, Math.max(0, across), Math.max(0, down), turn, 0, fullTurn);
  finish(color);
}

export const disc = (color: Color, x: number, y: number, radius: number): void =>
  oval(color, x, y, radius, radius);

/** A circle's outline, or the part of it between two angles; 0 points right. */
export function ring(
  color: Color,
  x: number,
  y: number,
  radius: number,
  line: number,
  from = 0,
  to = fullTurn,
): void {
  paint.beginPath();
  paint.arc(x, y, Math.max(0, radius), from, to);
  finish(color, line);
}

export function box(
  color: Color,
  x: number,
  y: number,
  width: number,
  height: number,
  corner = 0,
  line?: number,
): void {
  paint.beginPath();
  paint.roundRect(x, y, width, height, corner);
  finish(color, line);
}

export function stroke(color: Color, line: number, ...corners: [x: number, y: number][]): void {
  paint.beginPath();
  for (const [x, y] of corners) paint.lineTo(x, y);
  finish(color, line);
}

/** An SVG path, filled or outlined. Paths are remembered: keep the text fixed and move it with `at`. */
export function shape(color: Color, svgPath: string, line?: number): void {
  const path = paths.get(svgPath) ?? new Path2D(svgPath);
  paths.set(svgPath, path);
  paint.fillStyle = paint.strokeStyle = color;
  if (!line) return paint.fill(path);
  paint.lineWidth = line;
  paint.stroke(path);
}

export function label(color: Color, text: string, x: number, y: number, size: number, outline?: Color): void {
  paint.font = `700 ${size}px "Instrument Sans Variable", system-ui, sans-serif`;
  paint.textAlign = "center";
  paint.textBaseline = "middle";
  if (outline) {
    paint.strokeStyle = outline;
    paint.lineWidth = size / 4;
    paint.strokeText(text, x, y);
  }
  paint.fillStyle = color;
  paint.fillText(text, x, y);
}

function blend(gradient: CanvasGradient, colors: string[]): CanvasGradient {
  for (const [index, color] of colors.entries()) gradient.addColorStop(index / (colors.length - 1), color);
  return gradient;
}

/** Colours that blend from top to bottom. */
export const fade = (top: number, bottom: number, ...colors: string[]): CanvasGradient =>
  blend(paint.createLinearGradient(0, top, 0, bottom), colors);

/** A soft light. The colour is written as "#rrggbb". */
export function glow(color: string, x: number, y: number, radius: number): void {
  const light = paint.createRadialGradient(x, y, 0, x, y, radius);
  disc(blend(light, [`${color}88`, `${color}28`, `${color}00`]), x, y, radius);
}

interface Place {
  x?: number;
  y?: number;
  turn?: number;
  size?: number;
  /** Stretches sideways; -1 mirrors. */
  wide?: number;
  opacity?: number;
}

/** Draws something around (0, 0) and puts it in its place. */
export function at(
  { x = 0, y = 0, turn = 0, size = 1, wide = 1, opacity = 1 }: Place,
  draw: () => void,
): void {
  paint.save();
  paint.translate(x, y);
  paint.rotate(turn);
  paint.scale(size * wide, size);
  paint.globalAlpha *= Math.min(1, Math.max(0, opacity));
  draw();
  paint.restore();
}

/**
 * For what never changes, such as a sky: it is drawn once and then only copied, which slow phones are glad of.
 * What lies outside the area is cut off.
 */
export function still(
  area: { x?: number; y?: number; width: number; height: number },
  draw: () => void,
): () => void {
  const { x = 0, y = 0, width, height } = area;
  let kept: { picture: HTMLCanvasElement; sharpness: number } | undefined;
  const drawOnce = () => {
    const picture = document.createElement("canvas");
    picture.width = Math.ceil(width * sharpness);
    picture.height = Math.ceil(height * sharpness);
    const screen = paint;
    drawOn(picture.getContext("2d") ?? screen, sharpness);
    at({ x: -x * sharpness, y: -y * sharpness, size: sharpness }, draw);
    drawOn(screen, sharpness);
    return { picture, sharpness };
  };
  return () => {
    if (kept?.sharpness !== sharpness) kept = drawOnce();
    // Smoothing is for small things that turn and grow; on scenery it costs much and shows little.
    paint.imageSmoothingEnabled = width < 200;
    paint.drawImage(kept.picture, x, y, kept.picture.width / sharpness, kept.picture.height / sharpness);
  };
}

/** Draws something and its mirror image: wings, eyes, legs. */
export function mirrored(draw: () => void): void {
  draw();
  at({ wide: -1 }, draw);
}

/** The lives that are left, in the top left corner. */
export function hearts(left: number, all: number): void {
  const heart = "M0 8C-14-1-7-13 0-5C7-13 14-1 0 8Z";
  for (let index = 0; index < all; index++) {
    at({ x: 26 + (index % 4) * 23, y: 36 + Math.floor(index / 4) * 21 }, () => {
      shape(index < left ? "#ffffff" : "#ffffff44", heart, 3.5);
      shape(index < left ? "#ff4d62" : "#00000066", heart);
    });
  }
}
