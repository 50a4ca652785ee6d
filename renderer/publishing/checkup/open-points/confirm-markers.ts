/** A point that a draft leaves to its owner. One without its closing bracket takes no more than its line. */
const confirmMarkerPattern = /【请确认[^】\n]*】?|\[(?:TO CONFIRM|KONFIRMASI)[^\]\n]*\]?/g;

/** Every occurrence, in order. */
export const confirmMarkers = (text: string): string[] => text.match(confirmMarkerPattern) ?? [];

const stripConfirmMarker = (marker: string) =>
  marker.replace(/^(?:【请确认|\[TO CONFIRM|\[KONFIRMASI)[:：]?\s*/, '').replace(/[】\]]$/, '');

export const confirmQuestion = (marker: string): string =>
  stripConfirmMarker(marker).split('|')[0]?.trim() || marker;

export function confirmSuggestion(marker: string): string {
  const [, ...rest] = stripConfirmMarker(marker).split('|');
  return rest
    .join('|')
    .replace(/^\s*(?:建议|(?:Suggest|Saran)\b)\s*[:：]?/i, '')
    .trim();
}

export const fillMarker = (text: string, marker: string, answer: string): string =>
  text.replace(confirmMarkerPattern, (found) => (found === marker ? answer : found));
