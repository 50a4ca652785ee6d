export type LaunchPhase = 'home' | 'press' | 'zoom' | 'splash' | 'fade' | 'done';

export interface Timeline {
  reducedMotion: boolean;
  /** The page under the splash has loaded. */
  isLoaded(): boolean;
  onPhase(phase: LaunchPhase): void;
}

const opening = [
  ['home', 520],
  ['press', 240],
  ['zoom', 440],
] as const;

/** Each phase with the milliseconds it lasts. The splash waits a little for a page that is slow. */
function* phases({ reducedMotion, isLoaded }: Timeline): Generator<readonly [LaunchPhase, number]> {
  if (!reducedMotion) yield* opening;
  yield ['splash', 800];
  for (let waited = 0; waited < 1200 && !isLoaded(); waited += 150) yield ['splash', 150];
  yield ['fade', reducedMotion ? 300 : 450];
}

/** Answers the function that stops it. */
export function playLaunch(timeline: Timeline): () => void {
  const steps = phases(timeline);
  let timer: ReturnType<typeof setTimeout> | undefined;
  const next = () => {
    const { done, value } = steps.next();
    timeline.onPhase(done ? 'done' : value[0]);
    if (!done) timer = setTimeout(next, value[1]);
  };
  next();
  return () => clearTimeout(timer);
}
