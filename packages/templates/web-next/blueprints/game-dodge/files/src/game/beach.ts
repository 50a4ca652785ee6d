import { time } from "./kit/effects";
import { scatter, wrap } from "./kit/maths";
import { at, box, disc, fade, glow, mirrored, oval, shape, still, stroke } from "./kit/shapes";
import { height, width } from "./rules";

const horizon = 490;

const land = still({ width, height }, () => {
  box(fade(0, horizon, "#16283f", "#2b566f", "#5d9c9c", "#e5dcae"), 0, 0, width, horizon);
  glow("#fff0b8", 96, 452, 130);
  shape("#3f7f88", "M120 491 214 408Q224 402 234 409L290 458 318 442 380 491Z");
  shape("#2f6b78", "M-20 491Q40 440 90 466Q130 470 160 491Z");
  box(fade(horizon, 620, "#2c8f98", "#5cc9b8"), 0, horizon, width, 140);
});

const shore = "M0 606Q70 590 150 602T360 596V720H0Z";

const sand = still({ y: 580, width, height: 140 }, () => {
  shape(fade(600, height, "#ecd39c", "#c9a56f"), shore);
  for (let pebble = 0; pebble < 16; pebble++) {
    oval("#a9855255", scatter(pebble + 20) * width, 625 + pebble * 6, 4, 1.6);
  }
});

function drawSurf(): void {
  for (let wave = 0; wave < 14; wave++) {
    const x = wrap(scatter(wave) * 420 + time.now * (5 + wave), 420) - 50;
    box("#ffffff40", x, horizon + 8 + wave * 7, 18 + wave * 2, 2, 1);
  }
  at({ y: -7 + Math.sin(time.now * 1.4) * 4 }, () => shape("#effcf3", shore));
}

/** `storm` runs from 0 to 1: the sky darkens and the rain thickens. */
export function drawBeach(storm: number): void {
  land();
  for (let cloud = 0; cloud < 5; cloud++) {
    const x = wrap(cloud * 130 + time.now * (6 + cloud), 620) - 130;
    at({ x, y: 190 + scatter(cloud) * 170 }, () =>
      shape("#ffffff14", "M-70 0Q-66-22-42-20Q-30-48 2-36Q26-44 36-20Q66-24 72 0Z"),
    );
  }
  drawSurf();
  sand();
  at({ opacity: storm * 0.4 }, () => box("#101a38", 0, 0, width, height));
  at({ x: width / 2 }, () =>
    mirrored(() => shape("#1b3a41", "M-182 640Q-158 330-170 50H-158Q-142 340-162 644Z")),
  );
  for (let drop = 0; drop < 20 + storm * 40; drop++) {
    const y = wrap(scatter(drop) * height + time.now * 720, height);
    const x = scatter(drop + 99) * (width + 100) - y * 0.14;
    stroke("#d8f3ff44", 1.2, [x, y], [x - 2, y + 15]);
  }
}

function crown(color: string): void {
  for (let leaf = 0; leaf < 6; leaf++) {
    at({ turn: leaf * 0.36 - 0.6 + Math.sin(time.now * 1.6 + leaf) * 0.05, size: 1 - leaf * 0.07 }, () => {
      shape(color, "M0 0Q90-44 176 26L146 14 144 30 120 8 114 26 92 3 84 22 64 1 54 18 36 1 26 12Z");
      shape("#ffffff1c", "M4-1Q90-26 166 19", 1.5);
    });
  }
}

/** The palm tops that the coconuts fall out of. */
export function drawPalms(): void {
  for (let puff = 0; puff < 7; puff++) disc("#14233a", puff * 60, 38 + Math.sin(time.now + puff * 2) * 5, 56);
  at({ x: width / 2 }, () =>
    mirrored(() => {
      at({ x: -176, y: 50, turn: 0.16, size: 1.1 }, () => crown("#17504a"));
      at({ x: -172, y: 62, size: 0.85 }, () => crown("#24795d"));
    }),
  );
}
