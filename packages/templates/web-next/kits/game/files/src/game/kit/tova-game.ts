import { ageEffects, drawWithEffects } from "./effects";
import { forgetMoments, input, listenToInput, pointer } from "./input";
import { recall, remember } from "./remembered";
import { drawOn } from "./shapes";
import { sounds, wakeSound } from "./sound";
import { listenToTuning } from "./tuning";

export { input, pointer };

/** A game draws in its own measures; the canvas is fitted to the screen. */
export interface Game {
  /** The name under which the best score is kept. */
  id?: string;
  width: number;
  height: number;
  /** A new round begins. */
  start(): void;
  /** Time passes while a round is played. */
  update(seconds: number): void;
  /** Called for every picture, also between rounds. */
  draw(paint: CanvasRenderingContext2D): void;
}

/** What everybody around the game may know: the page, and whoever tries the game out. */
export interface GameState {
  ready: boolean;
  scene: string;
  score: number;
  best: number;
  /** The last round has beaten the best score. */
  isRecord: boolean;
  /** A round is being played. */
  alive: boolean;
  /** Rounds that have ended. */
  overs: number;
  /** Pictures drawn so far. */
  frames: number;
  /** How long the last round took. */
  roundMs: number;
  /** Set from outside while the game is being tried out by a program. */
  playtest: boolean;
}

declare global {
  interface Window {
    __tovaGame?: GameState;
  }
}

const restMs = 800;
const longestStep = 1 / 50;

const state: GameState = {
  ready: false,
  scene: "start",
  score: 0,
  best: 0,
  isRecord: false,
  alive: false,
  overs: 0,
  frames: 0,
  roundMs: 0,
  playtest: false,
};
const watchers = new Set<() => void>();
let shown: GameState = { ...state };
let bestKey = "";
let startedAt = 0;
let overAt = Number.NEGATIVE_INFINITY;

function tell(): void {
  shown = { ...state };
  for (const watcher of watchers) watcher();
}

/** The game says here what happens in it. */
export const gameHook = {
  scene(name: string): void {
    state.scene = name;
    tell();
  },
  start(): void {
    Object.assign(state, { scene: "play", score: 0, alive: true });
    startedAt = performance.now();
    tell();
  },
  score(score: number): void {
    state.score = score;
    tell();
  },
  addScore(points: number): void {
    gameHook.score(state.score + points);
  },
  over(): void {
    if (!state.alive) return;
    overAt = performance.now();
    state.isRecord = state.score > state.best;
    state.best = Math.max(state.best, state.score);
    remember(bestKey, state.best);
    sounds.over();
    Object.assign(state, {
      scene: "over",
      alive: false,
      overs: state.overs + 1,
      roundMs: Math.round(overAt - startedAt),
    });
    tell();
  },
};

export const watchGame = (watcher: () => void): (() => void) => {
  watchers.add(watcher);
  return () => watchers.delete(watcher);
};
export const shownState = (): GameState => shown;

/** Fits the canvas into its frame, as sharp as the screen allows without tiring a slow phone. */
function fit(canvas: HTMLCanvasElement, game: Game): number {
  const frame = canvas.parentElement?.getBoundingClientRect();
  const scale = Math.min(
    (frame?.width ?? game.width) / game.width,
    (frame?.height ?? game.height) / game.height,
  );
  const sharpness = Math.min(window.devicePixelRatio || 1, 2);
  canvas.style.width = `${game.width * scale}px`;
  canvas.style.height = `${game.height * scale}px`;
  canvas.width = Math.max(1, Math.round(game.width * scale * sharpness));
  canvas.height = Math.max(1, Math.round(game.height * scale * sharpness));
  return canvas.width / game.width;
}

/** In short steps, so that nothing flies through anything else on a slow phone. */
function advance(game: Game, seconds: number): void {
  const steps = Math.ceil(seconds / longestStep);
  for (let step = 0; step < steps; step++) {
    if (state.alive) game.update(seconds / steps);
    ageEffects(seconds / steps);
    forgetMoments();
  }
}

/** Runs the game on a canvas until the answered function is called. A tap or the space bar begins a round. */
export function createTovaGame(canvas: HTMLCanvasElement, game: Game): () => void {
  const paint = canvas.getContext("2d");
  if (!paint) throw new Error("This browser cannot draw the game.");
  let scale = fit(canvas, game);
  const resize = new ResizeObserver(() => {
    scale = fit(canvas, game);
  });
  if (canvas.parentElement) resize.observe(canvas.parentElement);

  const begin = () => {
    if (state.alive || performance.now() - overAt < restMs) return false;
    wakeSound();
    game.start();
    gameHook.start();
    return true;
  };
  const stopInput = listenToInput(canvas, game, begin);
  const stopTuning = listenToTuning();

  let last = performance.now();
  let next = requestAnimationFrame(function frame(now) {
    next = requestAnimationFrame(frame);
    advance(game, Math.min((now - last) / 1000, 0.1));
    last = now;
    paint.setTransform(scale, 0, 0, scale, 0, 0);
    paint.clearRect(0, 0, game.width, game.height);
    drawOn(paint, scale);
    drawWithEffects(game, () => game.draw(paint));
    state.frames++;
  });

  bestKey = `${game.id ?? "game"}.best`;
  Object.assign(state, {
    ready: true,
    scene: "start",
    score: 0,
    best: recall(bestKey),
    isRecord: false,
    alive: false,
  });
  window.__tovaGame = state;
  game.start();
  tell();
  return () => {
    cancelAnimationFrame(next);
    resize.disconnect();
    stopInput();
    stopTuning();
    Object.assign(state, { ready: false, alive: false });
  };
}
