/*
 * Lays out the labels under a chart's x axis. The choice between upright and slanted is made once
 * for the whole axis, and the caller gets the extra height before anything is drawn. It needs that
 * height to place the base line, which `draw` then takes.
 */
import { plain, text } from './svg.ts';
import { cutToWidth, textWidth, wrapToWidth } from './text-fit.ts';

const size = 12;
const lineHeight = 15;
const longestSlanted = 150;
const ink = { fill: '#374151' };

interface CategoryLabels {
  /** The height they take beyond that of one line. */
  room: number;
  draw(x: (category: number) => number, base: number): string[];
}

/** Upright where three lines hold each label within `step`; else slanted. */
export function categoryLabels(labels: string[], step: number): CategoryLabels {
  const wrapped = labels.map((label) => wrapToWidth(label, size, step));
  const fit = wrapped.every(
    (lines) => lines.length <= 3 && lines.every((line) => textWidth(line, size) <= step),
  );
  if (!fit) return slanted(labels, step);
  return {
    room: lineHeight * wrapped.reduce((most, lines) => Math.max(most, lines.length - 1), 0),
    // The first line sits 20 below the base, and each further one 15 lower.
    draw: (x, base) =>
      wrapped.flatMap((lines, category) =>
        lines.map((line, down) => text(line, x(category), base + 20 + lineHeight * down, size, ink)),
      ),
  };
}

/** Where even slanted ones would touch, only every second or third is written. */
function slanted(labels: string[], step: number): CategoryLabels {
  // Written labels stay at least 18 apart: a step of 2 gives 9, so labels 0, 9 and 18 are drawn.
  // The lower bound avoids a division by zero.
  const every = Math.ceil(18 / Math.max(step, 0.01));
  const longest = labels.reduce((most, label) => Math.max(most, textWidth(label, size)), 0);
  return {
    room: Math.max(0, Math.min(longest, longestSlanted) * Math.SQRT1_2 - 16),
    draw: (x, base) =>
      labels.flatMap((label, category) => {
        if (category % every !== 0) return [];
        const [across, down] = [x(category) + 4, base + 14];
        // The words end at the tick and run down to the left at 45 degrees, so √2 times the
        // distance to the left edge is the most that stays on the picture.
        const words = cutToWidth(label, size, Math.min(longestSlanted, across * Math.SQRT2));
        const transform = `rotate(-45 ${plain(across)} ${plain(down)})`;
        return text(words, across, down, size, { ...ink, 'text-anchor': 'end', transform });
      }),
  };
}
