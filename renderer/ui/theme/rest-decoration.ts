import { isWindowActive } from '../hooks/use-window-focus.ts';

/** Decoration ends the round that it is in after this long. */
const playSeconds = 3;
const caretSeconds = 5;

/**
 * Lets every endless animation come to rest after a few seconds, and at once when nobody works in the window: without
 * a graphics card a single one takes most of a processor. A sign of running work is left moving; it says what it is
 * with `--at-work: 1`, on itself or on something around it.
 */
export function restDecoration(): void {
  document.addEventListener('animationiteration', endRound, true);
  document.addEventListener('animationstart', settleAll, true);
  document.addEventListener('visibilitychange', settleAll);
  window.addEventListener('blur', settleAll);
  restCaret();
}

/** The blinking of the text cursor is endless too: it stands still while nobody types or clicks. */
function restCaret(): void {
  let timer: number | undefined;
  const wake = () => {
    const field = document.activeElement;
    window.clearTimeout(timer);
    if (!(field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement)) return;
    field.style.removeProperty('caret-animation');
    timer = window.setTimeout(
      () => field.style.setProperty('caret-animation', 'manual'),
      caretSeconds * 1000,
    );
  };
  for (const type of ['focusin', 'pointerdown', 'keydown']) document.addEventListener(type, wake, true);
}

function endRound({ target, animationName, elapsedTime }: AnimationEvent): void {
  if (!(target instanceof Element) || (elapsedTime < playSeconds && isWindowActive())) return;
  for (const animation of target.getAnimations({ subtree: true }).filter(isEndless)) {
    const isMeant = animation.animationName === animationName && effectOf(animation)?.target === target;
    if (isMeant && !isAtWork(animation)) rest(animation);
  }
}

function settleAll(): void {
  for (const animation of document.getAnimations().filter(isEndless)) {
    // What has rested as decoration may be part of a sign of work by now.
    if (isAtWork(animation)) animation.play();
    else if (!isWindowActive()) rest(animation);
  }
}

/** At the beginning of its round, so that no eye stays half closed. */
function rest(animation: Animation): void {
  const { delay = 0, duration, currentIteration } = animation.effect?.getComputedTiming() ?? {};
  if (typeof currentIteration !== 'number' || animation.playState === 'paused') return;
  animation.pause();
  animation.currentTime = delay + currentIteration * Number(duration);
}

const effectOf = ({ effect }: Animation) => (effect instanceof KeyframeEffect ? effect : undefined);

const isEndless = (animation: Animation): animation is CSSAnimation =>
  animation instanceof CSSAnimation && animation.effect?.getTiming().iterations === Number.POSITIVE_INFINITY;

function isAtWork(animation: Animation): boolean {
  const { target, pseudoElement } = effectOf(animation) ?? {};
  return !!target && getComputedStyle(target, pseudoElement).getPropertyValue('--at-work') === '1';
}
