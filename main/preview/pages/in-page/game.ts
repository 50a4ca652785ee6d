/** What a game tells about itself. */
export interface GameProbe {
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
}

/** Runs in the page: nothing when there is no game. */
export function readGame(): GameProbe | undefined {
  const game: unknown = Reflect.get(window, '__tovaGame');
  if (typeof game !== 'object' || game === null) return undefined;
  const { ready, scene, score, alive, over, overs, frames, roundMs } = game as Record<string, unknown>;
  const numberOf = (value: unknown) => (Number.isFinite(Number(value)) ? Number(value) : 0);
  return {
    ready: ready === true,
    scene: String(scene ?? ''),
    score: numberOf(score),
    alive: Boolean(alive),
    overs: overs === undefined ? Number(over === true) : numberOf(overs),
    frames: numberOf(frames),
    roundMs: numberOf(roundMs),
  };
}

/** Runs in the page. */
export function announcePlaytest(): void {
  const game: unknown = Reflect.get(window, '__tovaGame');
  if (typeof game === 'object' && game !== null) Reflect.set(game, 'playtest', true);
}

/** Runs in the page: where its largest canvas shows, as far as it lies in the view. */
export function largestCanvas(): { x: number; y: number; width: number; height: number } | undefined {
  const [box] = [...document.querySelectorAll('canvas')]
    .map((canvas) => canvas.getBoundingClientRect())
    .sort((a, b) => b.width * b.height - a.width * a.height);
  if (!box) return undefined;
  const x = Math.round(Math.max(0, box.left));
  const y = Math.round(Math.max(0, box.top));
  const width = Math.round(Math.min(innerWidth, box.right)) - x;
  const height = Math.round(Math.min(innerHeight, box.bottom)) - y;
  return width > 8 && height > 8 ? { x, y, width, height } : undefined;
}

/**
 * Runs in the page: hides all but what is drawn on canvases, before a ground of one colour, or shows it again.
 * Reading a canvas instead would find most three-dimensional games empty, since they keep no finished picture.
 */
export function showOnlyCanvases(only: boolean): void {
  const key = Symbol.for('tova.onlyCanvases');
  const sheet: CSSStyleSheet = Reflect.get(window, key) ?? new CSSStyleSheet();
  Reflect.set(window, key, sheet);
  // Important rules of a layer win over all others, however specific.
  sheet.replaceSync(`@layer {
    :not(canvas), ::before, ::after, ::backdrop { visibility: hidden !important; transition: none !important }
    html { background: #f0f !important }
    canvas { visibility: visible; background: none !important; border-color: transparent !important;
      border-radius: 0 !important; box-shadow: none !important; outline: none !important; transition: none !important }
  }`);
  const others = document.adoptedStyleSheets.filter((other) => other !== sheet);
  document.adoptedStyleSheets = only ? [...others, sheet] : others;
}
