/** A website's address as a person types it, made whole; `undefined` when it can't be one. */
export function normalizeSiteUrl(text: string): string | undefined {
  const typed = text.trim();
  const url = URL.parse(/^[a-z][a-z\d+.-]*:\/\//i.test(typed) ? typed : `https://${typed}`);
  if (!url || !/^https?:$/.test(url.protocol)) return undefined;
  // A password in it would be kept in clear, and go into the app.
  if (url.username || url.password) return undefined;
  const isName = url.hostname === 'localhost' || /^([^.]+\.)+([a-z]{2,}|xn--[a-z\d-]+)$/i.test(url.hostname);
  return isName ? url.href.replace(/\/$/, '') : undefined;
}

/** Any answer counts, whatever it says. */
export async function isReachable(url: string): Promise<boolean> {
  try {
    const answer = await fetch(url, { signal: AbortSignal.timeout(6_000) });
    await answer.body?.cancel();
    return true;
  } catch {
    return false;
  }
}
