export interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export interface HintGround {
  window: { width: number; height: number };
  /** The column of the window that holds the target. */
  column: Box;
  /** What is pressed, typed in or looked at, the product above all: never covered. */
  kept: readonly Box[];
  /** What is read: covered when there is no free ground. */
  read: readonly Box[];
}

export interface HintPlace {
  side: 'left' | 'right' | 'above' | 'below';
  left: number;
  top: number;
  /** Where on that side its pointer sits. */
  tip: number;
}

const gap = 12;
const pointer = 10;
/** A pointer keeps this far from the round corners. */
const corner = 16;
/** A target that ends so near its column's edge is pointed at from the next one. */
const reach = 40;
/** A tall target can be pointed at further down too, this far apart. */
const step = 20;
/** The heads stand above it. */
const belowHeads = 76;

const within = (low: number, value: number, high: number) => Math.max(low, Math.min(value, high));

/** Free ground beside the target: on the next column first, then above or below it. None: the hint has to wait. */
export function hintPlacement(
  target: Box,
  { width, height }: { width: number; height: number },
  { window, column, kept, read }: HintGround,
): HintPlace | undefined {
  const line = Math.max(belowHeads, target.top + Math.min(target.bottom - target.top, 20) / 2);
  const lines = [line];
  for (let next = line + step; next < target.bottom - corner; next += step) lines.push(next);
  const beside = (side: 'left' | 'right', left: number) =>
    lines.flatMap((at) => [corner, height - corner].map((tip) => ({ side, left, top: at - tip, tip })));
  const left = within(column.left + gap, target.left, column.right - width - gap);
  const aim = target.left + Math.min((target.right - target.left) / 2, 25) - left;
  const tip = within(corner, aim, width - corner);
  const places: HintPlace[] = [
    ...(target.right > column.right - reach ? beside('right', column.right + gap) : []),
    ...(target.left < column.left + reach ? beside('left', column.left - gap - width) : []),
    { side: 'above', left, top: target.top - pointer - height, tip },
    { side: 'below', left, top: target.bottom + pointer, tip },
  ];

  const isFree = (taken: readonly Box[]) => (place: HintPlace) => {
    const [right, bottom] = [place.left + width, place.top + height];
    const isInside =
      place.left >= gap && place.top >= gap && right <= window.width - gap && bottom <= window.height - gap;
    const meets = (box: Box) =>
      place.left < box.right + 4 &&
      right > box.left - 4 &&
      place.top < box.bottom + 4 &&
      bottom > box.top - 4;
    return isInside && !taken.some(meets);
  };
  return places.find(isFree([...kept, ...read])) ?? places.find(isFree(kept));
}
