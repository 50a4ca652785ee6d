// Each of these runs in the product's page, and may use nothing from outside itself.

/** Paths of the links that lead to other pages of the product. */
export function linkedPaths(max: number, visibleOnly: boolean): string[] {
  const paths = [...document.querySelectorAll('[href]')]
    .filter((link) => link.localName !== 'link' && (!visibleOnly || link.checkVisibility()))
    .map((link) => URL.parse(link.getAttribute('href') ?? '', document.baseURI))
    .flatMap((url) => (url?.origin === location.origin ? [url.pathname] : []))
    .filter((path) => !/\.(png|jpe?g|svg|pdf|zip)$/i.test(path));
  return [...new Set(paths)].slice(0, max);
}

export function shortHeading(): string | undefined {
  return [...document.querySelectorAll<HTMLElement>('h1, h2, [role="heading"], header')]
    .filter((heading) => heading.checkVisibility())
    .map((heading) => heading.innerText.replace(/\s+/g, ' ').trim())
    .find((text) => text.length > 0 && text.length <= 20);
}

export function removeDevOverlays(): void {
  const next = 'nextjs-portal, [data-nextjs-toast]';
  // Expo shows its errors with the app's source, also those of a write that we have refused.
  const expo = '#expo-dev-tools, [data-testid="expo-dev-menu"], #error-overlay, #error-toast';
  for (const overlay of document.querySelectorAll(`${next}, ${expo}`)) overlay.remove();
}

/** Whether there is a second screen, which is then shown. */
export function scrollOneScreen(): boolean {
  const reach = (element: Element) => element.scrollHeight - element.clientHeight;
  const inner = [...document.querySelectorAll('body *')].filter((element) =>
    /auto|scroll/.test(getComputedStyle(element).overflowY),
  );
  const [main] = [document.scrollingElement ?? document.documentElement, ...inner].sort(
    (a, b) => reach(b) - reach(a),
  );
  if (!main || reach(main) <= 400) return false;
  main.scrollBy({ top: main.clientHeight * 0.9, behavior: 'instant' });
  return true;
}

export function scrollToTop(): void {
  for (const element of document.querySelectorAll('*')) {
    if (element.scrollTop > 0) element.scrollTo({ top: 0, behavior: 'instant' });
  }
}

/** Clicks the control at this place among those that are no plain links. */
export function clickControl(place: number, dangerWords: readonly string[]): 'clicked' | 'passed' | 'none' {
  const controls = [
    ...document.querySelectorAll<HTMLElement>('[role="link"], [role="button"], [tabindex="0"]'),
  ];
  const control = controls.filter((one) => !one.matches('[href]') && one.checkVisibility())[place];
  if (!control) return 'none';
  const text = (
    control.innerText?.trim() ||
    control.getAttribute('aria-label') ||
    control.title ||
    ''
  ).toLowerCase();
  if (dangerWords.some((word) => text.includes(word))) return 'passed';
  control.scrollIntoView({ block: 'center', behavior: 'instant' });
  control.click();
  return 'clicked';
}
