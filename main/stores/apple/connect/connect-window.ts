import { serviceHosts } from '../../../settings/service-hosts.ts';

/** All windows of App Store Connect share a profile, so that one sign-in serves them all. */
export const connectWindow = { profile: 'persist:asc', title: 'App Store Connect' } as const;

export const connectUrl = (path: string) => `${serviceHosts.appStoreConnect}${path}`;

export const signInLimitMs = 15 * 60_000;

/** The reason in a page script's answer. */
export const reasonIn = (answer: string) => answer.replace(/^ERR\s*/, '');
