// A browser may refuse to store anything, as in a game embedded in another site. The game then simply forgets.

export function recall(key: string): number {
  try {
    return Number(localStorage.getItem(key)) || 0;
  } catch {
    return 0;
  }
}

export function remember(key: string, value: number): void {
  try {
    localStorage.setItem(key, String(value));
  } catch {
    // Kept for this visit only.
  }
}
