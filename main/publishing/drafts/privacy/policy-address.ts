/** What the stores take as the address of a privacy policy: secure, and on a host with a dot in its name. */
export const isPolicyAddress = (url: string): boolean => /^https:\/\/[^\s/.]+(\.[^\s/.]+)+(\/|$)/.test(url);
