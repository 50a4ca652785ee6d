/** Such a cloud encrypts nothing, and ends with the application. */
export const isOnThisComputer = (cloudUrl: string | undefined): boolean =>
  /^https?:\/\/(127\.0\.0\.1|localhost)(:\d+)?(\/|$)/i.test(cloudUrl ?? '');

/**
 * The cloud's address as it may be stored and committed. One on this computer has another port and a secret path at
 * every start, and is the same cloud all the same.
 */
export const lastingAddress = (cloudUrl: string): string =>
  isOnThisComputer(cloudUrl) ? 'http://127.0.0.1' : cloudUrl.replace(/\/$/, '');
