const limit = 50;
const rawErrors = new Map<string, string>();

/** Keeps the technical text behind a friendly one, so that it can be unfolded where that is shown. */
export function rememberRawError(shown: string, raw: string): void {
  rawErrors.delete(shown);
  rawErrors.set(shown, raw);
  const [oldest] = rawErrors.keys();
  if (rawErrors.size > limit && oldest !== undefined) rawErrors.delete(oldest);
}

export const rawErrorFor = (shown: string): string | undefined => (shown ? rawErrors.get(shown) : undefined);
export const rawErrorText = (text: string): string => rawErrorFor(text) || text;
