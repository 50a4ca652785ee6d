import { input, listenToInput, pointer } from "./input";
import { listenToTuning } from "./tuning";

export { input, pointer };

/** A game draws in its own measures; the canvas is fitted to the screen. */
export interface Game {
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

const restMs = 500;
const stepSeconds = 1 / 60;

const state: GameState = {
  ready: false,
  scene: "start",
  score: 0,
  alive: false,
  overs: 0,
  frames: 0,
  roundMs: 0,
  playtest: false,
};
const watchers = new Set<() => void>();
let shown: GameState = { ...state };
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
  over(): void {
    if (!state.alive) return;
    overAt = performance.now();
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
  const scale = Math.min((frame?.width ?? game.width) / game.width, (frame?.height ?? game.height) / game.height);
  const sharpness = Math.min(window.devicePixelRatio || 1, 2);
  canvas.style.width = `${game.width * scale}px`;
  canvas.style.height = `${game.height * scale}px`;
  canvas.width = Math.max(1, Math.round(game.width * scale * sharpness));
  canvas.height = Math.max(1, Math.round(game.height * scale * sharpness));
  return canvas.width / game.width;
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
    game.start();
    gameHook.start();
    return true;
  };
  const stopInput = listenToInput(canvas, game, begin);
  const stopTuning = listenToTuning();

  let last = performance.now();
  let behind = 0;
  let next = requestAnimationFrame(function frame(now) {
    next = requestAnimationFrame(frame);
    behind = Math.min(behind + (now - last) / 1000, 0.1);
    last = now;
    for (; behind >= stepSeconds; behind -= stepSeconds) {
      if (state.alive) game.update(stepSeconds);
      pointer.tapped = false;
      input.swipe = null;
    }
    paint.setTransform(scale, 0, 0, scale, 0, 0);
    paint.clearRect(0, 0, game.width, game.height);
    game.draw(paint);
    state.frames++;
  });

  Object.assign(state, { ready: true, scene: "start", score: 0, alive: false });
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
