/**
 * The cloud's address as it may be stored and committed. One on this computer has another port and a secret path at
 * every start, and is the same cloud all the same.
 */
export function lastingAddress(cloudUrl: string): string {
  const isLocal = /^https?:\/\/(127\.0\.0\.1|localhost)(:\d+)?(\/|$)/i.test(cloudUrl);
  return isLocal ? 'http://127.0.0.1' : cloudUrl.replace(/\/$/, '');
}
