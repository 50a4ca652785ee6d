/** What the stores take as the address of a privacy policy: secure, and on a host with a dot in its name. */
export const isPolicyAddress = (url: string): boolean => /^https:\/\/[^\s/.]+(\.[^\s/.]+)+(\/|$)/.test(url);

/** A policy that the platform hosts, at whatever address the cloud gave it. */
export const isHostedPolicy = (url: string): boolean =>
  /^https?:\/\/[^\s/]+\/i\/[^\s/?#]+\/privacy\/?$/.test(url);
