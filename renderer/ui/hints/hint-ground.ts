import type { Box, HintGround } from './hint-placement.ts';

/** What Tova is saying right now, or waits for an answer to, belongs to it: nobody has read that yet. */
const kept = `button:not(:disabled), a, input, textarea, select, summary, [role="button"], [role="menu"], iframe,
  .phone, .pv-snap, .msg:has(> .live) :is(.md > *, .thought), .ask-q,
  :is(.brief-card, .action-card):has(button:enabled)`;
const read = '.said, .md > *, .live, .turn-status, .banner, .preview-state > p, .brief-card, .action-card';

/** What the window shows around a target; nothing once the target is out of sight. */
export function hintGround(target: Element, hint: Element): HintGround | undefined {
  const window = { width: innerWidth, height: innerHeight };
  const column = target.closest('.chat, .preview, .sidebar') ?? document.documentElement;
  const list = (target.closest('.messages') ?? column).getBoundingClientRect();
  const at = target.getBoundingClientRect();
  if (at.width === 0 || at.top < list.top || at.bottom > list.bottom) return undefined;
  const isShown = (node: Element) =>
    !hint.contains(node) && node.checkVisibility({ opacityProperty: true, visibilityProperty: true });
  const boxes = (selector: string): Box[] =>
    [...document.querySelectorAll(selector)].filter(isShown).map((node) => node.getBoundingClientRect());
  return { window, column: column.getBoundingClientRect(), kept: boxes(kept), read: boxes(read) };
}
