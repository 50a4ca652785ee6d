/*
 * Draws the dragonfly and the pests as stacks of simple shapes around their own centre, leaving
 * position, tilt and flinching to the caller. Symmetric parts are described for one side and
 * mirrored. Movement comes from the shared clock through `flap`, so creatures of one kind beat in
 * step. Later shapes cover earlier ones, which is why limbs and wings come before bodies.
 */
import { time } from "./kit/effects";
import { at, disc, mirrored, oval, shape, stroke } from "./kit/shapes";
import type { PestKind } from "./waves";

// Seen from above, each around (0, 0). The dragonfly looks up, the pests look down.

const dark = "#2a1c33";
/**
 * Swings between -1 and 1; a higher pace beats faster.
 */
const flap = (pace: number) => Math.sin(time.now * pace);

export function dragonfly(): void {
  mirrored(() => {
    oval("#e6fcffcc", 21, -8, 20, 6, -0.22 + flap(42) * 0.12);
    oval("#b8f0ffbb", 18, 4, 17, 5.5, 0.28 - flap(42) * 0.12);
  });
  // The wider pale stroke below leaves a rim around the red tail.
  stroke("#fff3e0", 8, [0, 0], [0, 33]);
  stroke("#ff5233", 5.5, [0, 0], [0, 33]);
  for (const y of [14, 21, 28]) stroke("#a82a1a", 1.5, [-2, y], [2, y]);
  oval("#ff5233", 0, -2, 7, 11);
  mirrored(() => {
    disc("#ffffff", 4.5, -15, 5.5);
    disc(dark, 4.5, -16.5, 2.8);
  });
}

function face(y: number): void {
  mirrored(() => {
    disc("#ffffff", 4.5, y, 3.8);
    disc(dark, 4, y + 1, 1.9);
    stroke(dark, 1.8, [8, y - 5], [1.5, y - 2]);
    stroke(dark, 1.4, [3, y + 5], [8, y + 11]);
  });
}

function beetle(shell: string, spots: string): void {
  mirrored(() => {
    for (const y of [-11, -2, 7]) stroke(dark, 2.5, [12, y], [22, y - 2], [25, y + 4 + flap(14) * 2]);
  });
  disc(dark, 0, 13, 11);
  oval(dark, 0, -3, 19, 19);
  oval(shell, 0, -3, 17, 17);
  stroke(dark, 1.8, [0, -20], [0, 13]);
  mirrored(() => {
    disc(spots, 8, -9, 3.5);
    disc(spots, 9, 2, 2.5);
  });
  face(17);
}

/**
 * Typed by `PestKind`, so a new kind doesn't compile until it has a look here.
 */
export const pestLooks: Record<PestKind, () => void> = {
  hopper() {
    mirrored(() => stroke("#ffd9a0", 2.5, [6, 0], [17, -10 + flap(16) * 3], [15, 6]));
    oval(dark, 0, 0, 11.5, 16.5);
    oval("#ffb84d", 0, 0, 10, 15);
    shape("#c9712a", "M0 0-9-4Q-8-17 0-19Q8-17 9-4Z");
    face(7);
  },
  moth() {
    // Narrows the wings to between 0.7 and full width, which looks like flapping from above.
    at({ wide: 0.85 + flap(20) * 0.15 }, () =>
      mirrored(() => {
        shape("#f3d9ff", "M0 8Q28 18 26-2Q24-8 16-8Q20-24 0-12Z");
        disc("#b56bd6", 17, 3, 4);
      }),
    );
    oval("#7a4a9e", 0, 0, 6.5, 15);
    face(9);
  },
  beetle: () => beetle("#8d6bff", "#d9ccff"),
  queen: () =>
    at({ size: 2.1 }, () => {
      // The queen is a beetle at 2.1 times the size, with a crown laid over the shell.
      beetle("#ff5d73", dark);
      shape("#ffd84d", "M-7 11-9 1-4 5 0-1 4 5 9 1 7 11Z");
    }),
};
