export interface PageContent {
  title: string;
  /** Paths of the page's own origin. */
  links: string[];
  /** What a development server's error window says; empty without one. */
  overlay: string;
}

/** Runs in the page. */
export function readPage(): PageContent {
  const errorWords =
    /Build Error|Runtime Error|Unhandled Runtime|Failed to compile|Module not found|SyntaxError|Error:/;
  const shadowText = ({ shadowRoot }: Element) =>
    [...(shadowRoot?.children ?? [])]
      .filter((child) => child instanceof HTMLElement && !child.matches('style, script, link'))
      .map((child) => (child as HTMLElement).innerText)
      .join(' ')
      .replace(/\s+/g, ' ')
      .trim();
  const overlays = [...document.querySelectorAll('*')].filter((element) => element.shadowRoot).slice(0, 20);
  const paths = [...document.querySelectorAll<HTMLAnchorElement>('a[href]')]
    .filter((link) => link.origin === location.origin)
    .map((link) => link.pathname);
  return {
    title: document.title,
    links: [...new Set(paths)].slice(0, 30),
    overlay: (overlays.map(shadowText).find((text) => errorWords.test(text)) ?? '').slice(0, 1500),
  };
}

/** Runs in the page and its frames. One that isn't shown would answer with its scripts, too. */
export function readText(): string {
  return document.documentElement.checkVisibility() ? (document.body?.innerText ?? '') : '';
}

/** Runs in the page and its frames: whether there is anything to see yet, or a development server's error window. */
export function hasContent(): boolean {
  const drawn = [...document.querySelectorAll('canvas, img, svg, video, nextjs-portal')];
  // An app's development server lays a sign of its own over the page, unseen until something changes.
  const isSeen = (element: Element) => element.checkVisibility({ checkOpacity: true });
  const hasText = isSeen(document.documentElement) && Boolean(document.body?.innerText.trim());
  return hasText || drawn.some(isSeen);
}
