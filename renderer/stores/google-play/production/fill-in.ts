import { fillInMarkerPattern } from '../../../../shared/records/publishing/store-choices.ts';

export const hasMarker = (answer: string): boolean => fillInMarkerPattern.test(answer);
export const needsPerson = (answer = ''): boolean => !answer.trim() || hasMarker(answer);

/** Brings the first gap near the middle of its box. */
export function scrollToMarker(box: HTMLTextAreaElement): void {
  const at = box.value.search(fillInMarkerPattern);
  if (at >= 0) box.scrollTop = Math.max(0, (at / box.value.length) * box.scrollHeight - box.clientHeight / 2);
}

/** Selects the first gap of an answer, so that typing replaces it. */
export function jumpToFillIn(question: string): void {
  const field = document.querySelector(`.prod-access-q[data-question="${question}"]`);
  const box = field?.querySelector<HTMLElement>('textarea, button');
  box?.focus({ preventScroll: true });
  field?.scrollIntoView({ behavior: 'smooth', block: 'center' });
  if (!(box instanceof HTMLTextAreaElement)) return;
  const gap = fillInMarkerPattern.exec(box.value);
  box.setSelectionRange(gap?.index ?? 0, gap ? gap.index + gap[0].length : box.value.length);
  scrollToMarker(box);
}
