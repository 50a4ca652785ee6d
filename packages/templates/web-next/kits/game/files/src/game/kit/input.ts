/**
 * Turns key, mouse and touch events into two shared objects, which the listeners write and the
 * game reads in its steps. Held states last until release, while momentary ones last until
 * forgetMoments clears them. Space or a press on the canvas first offers to begin a round, and
 * counts as play only if none began.
 */
export type Direction = "left" | "right" | "up" | "down";

/** What the player holds down now. `pressed` and `swipe` count for one step of the game. */
export const input = {
  left: false,
  right: false,
  up: false,
  down: false,
  space: false,
  /** The key that has just gone down. */
  pressed: null as Direction | "space" | null,
  swipe: null as Direction | null,
};

/** Finger or mouse, in the measures of the game. `tapped` and `moved` count for one step. */
export const pointer = { x: 0, y: 0, down: false, tapped: false, moved: false };

/**
 * Has to run after each step, or one key press would count again in the next.
 */
export function forgetMoments(): void {
  input.pressed = input.swipe = null;
  pointer.tapped = pointer.moved = false;
}

/**
 * Looked up by event.code, the place of a key, so the letter keys keep their positions on other
 * keyboard layouts.
 */
const keys: Record<string, Direction | "space"> = {
  ArrowLeft: "left",
  ArrowRight: "right",
  ArrowUp: "up",
  ArrowDown: "down",
  KeyA: "left",
  KeyD: "right",
  KeyW: "up",
  KeyS: "down",
  Space: "space",
};
/**
 * In screen pixels, not in the measures of the game.
 */
const swipeLength = 30;

/**
 * A move of (-40, 10) is about 41 long and mostly sideways, so "left"; (10, -20) is about 22 and
 * gives null. An exact diagonal counts as vertical.
 */
function directionOf(x: number, y: number): Direction | null {
  if (Math.hypot(x, y) < swipeLength) return null;
  if (Math.abs(x) > Math.abs(y)) return x < 0 ? "left" : "right";
  return y < 0 ? "up" : "down";
}

/**
 * Once the window loses focus, the release of a key may never arrive and the key would seem stuck.
 */
function letGo(): void {
  Object.assign(input, { left: false, right: false, up: false, down: false, space: false });
  pointer.down = false;
}

function listenToKeys(begin: () => boolean, signal: AbortSignal): void {
  const press = (event: KeyboardEvent, held: boolean) => {
    const key = keys[event.code];
    if (!key || event.target instanceof HTMLInputElement || event.target instanceof HTMLButtonElement) return;
    // Keeps arrows and space from scrolling the page.
    event.preventDefault();
    if (held && !event.repeat && key === "space" && begin()) return;
    // Repeats sent while a key is held don't count as new presses.
    if (held && !event.repeat) input.pressed = key;
    input[key] = held;
  };
  window.addEventListener("keydown", (event) => press(event, true), { signal });
  window.addEventListener("keyup", (event) => press(event, false), { signal });
  window.addEventListener("blur", letGo, { signal });
}

/** Keeps `input` and `pointer` up to date. `begin` starts a round and says whether it did. */
export function listenToInput(
  canvas: HTMLCanvasElement,
  size: { width: number; height: number },
  begin: () => boolean,
): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  let from = { x: 0, y: 0 };
  const follow = (event: PointerEvent) => {
    const box = canvas.getBoundingClientRect();
    pointer.moved = true;
    // In a canvas 450 wide, a point 225 from its left edge becomes 180 in a game of 360.
    pointer.x = ((event.clientX - box.left) / box.width) * size.width;
    pointer.y = ((event.clientY - box.top) / box.height) * size.height;
  };
  // Otherwise the browser may take a drag for scrolling and cancel the pointer.
  canvas.style.touchAction = "none";
  canvas.addEventListener(
    "pointerdown",
    (event) => {
      follow(event);
      from = { x: event.clientX, y: event.clientY };
      pointer.down = true;
      if (!begin()) pointer.tapped = true;
    },
    { signal },
  );
  // Listening on the window follows a drag past the canvas, so positions can lie outside the
  // game's size.
  window.addEventListener("pointermove", follow, { signal });
  window.addEventListener(
    "pointerup",
    (event) => {
      // Ignores releases whose press didn't start on the canvas.
      if (pointer.down) input.swipe = directionOf(event.clientX - from.x, event.clientY - from.y);
      pointer.down = false;
    },
    { signal },
  );
  window.addEventListener("pointercancel", letGo, { signal });
  listenToKeys(begin, signal);
  return () => {
    listening.abort();
    letGo();
  };
}
