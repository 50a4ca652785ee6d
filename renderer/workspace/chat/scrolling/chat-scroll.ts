import { makeStore, patch } from '../../../ui/store.ts';
import { prefersReducedMotion } from '../../../ui/theme/reduced-motion.ts';
import { firstShown, pageSize, shownMessages } from '../../conversation/shown-messages.ts';
import { chat } from '../../state/chat.ts';
import { followsAfterScroll, neighbourQuestion } from './scroll-rules.ts';

const nearTop = 120;
/** A message that was jumped to stands this far below the upper edge. */
const headroom = 8;
/** What the sticky question covers. */
const stickyHeight = 36;

const glide = () => (prefersReducedMotion() ? 'instant' : 'smooth');

/** What the scroll position shows beside the messages. */
export interface ScrollView {
  /** The person's message that has left the view at the top. */
  stickyQuestionId?: string;
  newBelow: boolean;
}

export type ChatScroll = ReturnType<typeof makeChatScroll>;

/** Keeps the end of a chat in view until the person scrolls away, and from then on whatever they are reading. */
export function makeChatScroll() {
  const view = makeStore<ScrollView>({ newBelow: false });
  let list: HTMLElement | undefined;
  let follows = true;
  let lastTop = 0;
  let lastSize = '';
  /** The first message in view, and where it stood in the list. */
  let anchor: { element: HTMLElement; top: number } | undefined;
  /** The message that a jump is heading for. */
  let destination: string | undefined;
  let currentQuestionId: string | undefined;

  const show = (fields: Partial<ScrollView>) =>
    view.set((now) => {
      const next = { ...now, ...fields };
      return next.newBelow === now.newBelow && next.stickyQuestionId === now.stickyQuestionId ? now : next;
    });

  const sizeOf = (box: HTMLElement) => `${box.clientWidth} ${box.clientHeight}`;

  /** Notes what is in view now. */
  function look(): void {
    if (!list) return;
    const top = list.scrollTop;
    const messages = [...list.querySelectorAll<HTMLElement>('[data-mid]')];
    const bottomOf = (element: HTMLElement) => element.offsetTop + element.offsetHeight;
    const element = messages.find((message) => bottomOf(message) > top);
    const questionAbove = (line: number) =>
      messages.findLast((one) => one.matches('.user') && one.offsetTop <= line);
    const nearest = questionAbove(top + stickyHeight);
    lastTop = top;
    lastSize = sizeOf(list);
    anchor = element && { element, top: element.offsetTop };
    currentQuestionId = questionAbove(top + headroom + 1)?.dataset.mid;
    show({ stickyQuestionId: nearest && bottomOf(nearest) < top + 4 ? nearest.dataset.mid : undefined });
    if (follows) show({ newBelow: false });
  }

  const elementOf = (id: string) => list?.querySelector<HTMLElement>(`[data-mid="${CSS.escape(id)}"]`);

  /** After the list or its content has changed size. */
  function settle(): void {
    // Without a height the chat is hidden, and has no position to keep.
    if (!list?.clientHeight) return;
    const heading = destination && elementOf(destination);
    const moved = anchor?.element.isConnected ? anchor.element.offsetTop - anchor.top : 0;
    // A list that was cut short above what was read, as by a rollback, sends no scroll event that would say so.
    const end = list.scrollHeight - list.clientHeight;
    if (end <= 0 || lastTop + moved > end + 1) follows = true;
    if (follows) list.scrollTop = list.scrollHeight;
    else if (heading && moved) list.scrollTop = heading.offsetTop - headroom;
    else if (moved) list.scrollTop = lastTop + moved; // a list that has shrunk has already cut its own position
    look();
  }

  function trackChatScroll(): void {
    // A list that takes another size moves by itself, and is settled at once.
    if (!list?.clientHeight || sizeOf(list) !== lastSize) return;
    follows = followsAfterScroll(follows, lastTop, list);
    look();
    if (follows) return;
    // Set even where it doesn't move, so that new messages push out none of those being read.
    const windowStart = Math.max(0, firstShown() - (list.scrollTop < nearTop ? pageSize : 0));
    if (windowStart !== chat.get().windowStart) patch(chat, { windowStart });
  }

  /** What the person unfolds opens where it is, also at the end of the chat. */
  function holdForFold({ target }: Event): void {
    if (!follows || !(target instanceof Element) || !target.closest('summary, [aria-expanded]')) return;
    follows = false;
    requestAnimationFrame(() => {
      follows = list !== undefined && list.scrollHeight - list.scrollTop - list.clientHeight < 2;
    });
  }

  function scrollToMessage(id: string): void {
    const index = shownMessages().findIndex((message) => message.id === id);
    const element = elementOf(id);
    if (!list || index < 0) return;
    destination = id;
    if (element && element.offsetTop - headroom >= list.scrollHeight - list.clientHeight) {
      jumpToLatest();
    } else {
      follows = false;
      if (element) list.scrollTo({ top: element.offsetTop - headroom, behavior: glide() });
      else patch(chat, { windowStart: Math.max(0, Math.min(firstShown(), index - 2)) });
    }
  }

  function jumpToLatest(): void {
    follows = true;
    destination = undefined;
    settle();
  }

  return {
    view,
    settle,
    scrollToMessage,
    jumpToLatest,
    /** The next change of the list shows its end. */
    follow(): void {
      follows = true;
    },
    /** Something has come at the end. */
    noteNews(): void {
      if (!follows) show({ newBelow: true });
    },
    /** False when there is no question to go to. */
    jumpUserMessage(up: boolean): boolean {
      const ids = shownMessages().flatMap(({ role, id }) => (role === 'user' ? [id] : []));
      const id = neighbourQuestion(ids, destination ?? currentQuestionId, up);
      if (id) scrollToMessage(id);
      return id !== undefined;
    },
    /** A `ref` for the scrolling element, whose only child holds the messages. */
    attach(element: HTMLElement | null) {
      if (!element) return undefined;
      list = element;
      const stop = new AbortController();
      const { signal } = stop;
      const arrive = () => {
        if (destination && elementOf(destination)) destination = undefined;
      };
      element.addEventListener('scroll', trackChatScroll, { signal, passive: true });
      element.addEventListener('scrollend', arrive, { signal });
      element.addEventListener('click', holdForFold, { signal });
      const sizes = new ResizeObserver(settle);
      for (const box of [element, ...element.children]) sizes.observe(box);
      return () => {
        stop.abort();
        sizes.disconnect();
        list = undefined;
      };
    },
  };
}
