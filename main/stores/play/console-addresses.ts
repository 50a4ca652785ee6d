import { serviceHosts } from '../../settings/service-hosts.ts';

export type ConsoleUrlKind = 'login' | 'ready' | 'signup' | 'choose' | 'marketing' | 'other';

export const playConsoleHome = () => `${serviceHosts.playConsole}/console/developers`;
export const playSignInUrl = () =>
  `${serviceHosts.googleAccounts}/ServiceLogin?continue=${encodeURIComponent(playConsoleHome())}`;

/** What follows `/console/`; nothing for an address outside the console. */
export function consolePath(address: string): string | undefined {
  const root = `${serviceHosts.playConsole}/console/`;
  return address.startsWith(root) ? address.slice(root.length) : undefined;
}

/** The home of the developer account that an address lies in. */
export function developerConsoleUrl(address: string): string | undefined {
  const [, user = 'u/0/', id] =
    /^(u\/\d+\/)?developers\/(\d{6,25})(?:[/?#]|$)/.exec(consolePath(address) ?? '') ?? [];
  return id && `${serviceHosts.playConsole}/console/${user}developers/${id}`;
}

export function classifyConsoleUrl(address: string): ConsoleUrlKind {
  const inAnyCountry = RegExp.escape(serviceHosts.googleAccounts.replace(/[a-z]+$/, ''));
  const path = consolePath(address) ?? '';
  if (new RegExp(`^${inAnyCountry}[a-z.]*/`).test(address)) return 'login';
  if (developerConsoleUrl(address)) return 'ready';
  if (/^(u\/\d+\/)?signup/.test(path)) return 'signup';
  if (/^(u\/\d+\/)?developers\/?([?#]|$)/.test(path)) return 'choose';
  return address.startsWith(`${serviceHosts.playMarketing}/`) || path.startsWith('about')
    ? 'marketing'
    : 'other';
}
