/** Runs in the page: marks the buttons that may be clicked with their place in the answered list of texts. */
export function listButtons(dangerWords: readonly string[]): string[] {
  const { document } = window;
  window.alert = () => {};
  window.confirm = () => false;
  window.prompt = () => null;
  for (const marked of document.querySelectorAll('[data-tova-smoke]'))
    marked.removeAttribute('data-tova-smoke');

  const texts: string[] = [];
  for (const button of document.querySelectorAll<HTMLElement>('button, [role="button"]')) {
    const { width, height } = button.getBoundingClientRect();
    if (width === 0 || height === 0) continue;
    if (button.matches(':disabled, [disabled], [aria-disabled="true"], [type="submit"]')) continue;
    if (button.closest('form, a[href], nextjs-portal')) continue;
    const text = (button.innerText.trim() || button.getAttribute('aria-label') || button.title)
      .replace(/\s+/g, ' ')
      .trim();
    const lower = text.toLowerCase();
    if (!text || dangerWords.some((word) => lower.includes(word))) continue;
    button.setAttribute('data-tova-smoke', String(texts.length));
    texts.push(text.slice(0, 40));
  }
  return texts;
}

/** Runs in the page: false when that button is gone. */
export function clickMarked(place: number): boolean {
  const button = document.querySelector<HTMLElement>(`[data-tova-smoke="${place}"]`);
  button?.scrollIntoView({ block: 'center', behavior: 'instant' });
  button?.click();
  return button !== null;
}
