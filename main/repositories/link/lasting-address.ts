/**
 * The cloud's address as it may be stored and committed. One on this computer has another port and a secret path at
 * every start, and is the same cloud all the same.
 */
export function lastingAddress(cloudUrl: string): string {
  const url = URL.parse(cloudUrl);
  const isLocal = url?.hostname === '127.0.0.1' || url?.hostname === 'localhost';
  return isLocal ? 'http://127.0.0.1' : cloudUrl.replace(/\/$/, '');
}
