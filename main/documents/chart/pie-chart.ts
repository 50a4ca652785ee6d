/*
 * Draws the first series as a pie, clockwise from the top. Each value becomes a share of the
 * total, and `start` carries the sum of the shares before it, so every slice begins where the last
 * one ended.
 */
import type { ChartRequest } from './chart-request.ts';
import { chartColour } from './chart-style.ts';
import { element, plain, text } from './svg.ts';

interface Circle {
  x: number;
  y: number;
  radius: number;
}

export function pieChart({ series }: ChartRequest, width: number, height: number, top: number): string[] {
  const values = (series[0]?.values ?? []).map((value) => Math.max(0, value));
  // If nothing is above 0, dividing by 1 leaves every share at 0 and no slice is drawn.
  const total = values.reduce((sum, value) => sum + value, 0) || 1;
  const circle = {
    x: width / 2,
    y: top + (height - top - 24) / 2,
    radius: Math.max(0, Math.min(width, height - 86)) / 2.4,
  };
  const drawn: string[] = [];
  let start = 0;
  for (const [index, value] of values.entries()) {
    const share = value / total;
    const look = { fill: chartColour(index), stroke: '#fff', 'stroke-width': 2 };
    if (share > 0) drawn.push(element('path', { d: outline(circle, start, share), ...look }));
    // Slices of 4% or less are drawn without their percentage.
    if (share > 0.04) {
      const [x, y] = pointAt(circle, start + share / 2, 0.65);
      drawn.push(text(`${Math.round(share * 100)}%`, x, y + 5, 13, { fill: '#fff', 'font-weight': 600 }));
    }
    start += share;
  }
  return drawn;
}

/** `turn`: the part of a whole round, clockwise from the top. */
function pointAt({ x, y, radius }: Circle, turn: number, reach = 1): [number, number] {
  const angle = turn * 2 * Math.PI;
  // SVG's y grows downwards, hence the minus: turn 0 is the top and 0.25 the right.
  return [x + reach * radius * Math.sin(angle), y - reach * radius * Math.cos(angle)];
}

function outline(circle: Circle, start: number, share: number): string {
  const at = (turn: number, reach?: number) => pointAt(circle, turn, reach).map(plain).join(',');
  const radius = plain(circle.radius);
  // The first flag picks the longer way round, which a slice of more than half needs.
  const arcTo = (turn: number) => `A${radius},${radius} 0 ${share > 0.5 ? 1 : 0} 1 ${at(turn)}`;
  // An arc that ends where it began is not drawn at all.
  if (share >= 0.9999) return `M${at(0)} ${arcTo(0.5)} ${arcTo(0)} Z`;
  return `M${at(0, 0)} L${at(start)} ${arcTo(start + share)} Z`;
}
