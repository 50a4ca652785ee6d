import { isJsonObject } from '../../shared/as-object.ts';
import type { HostingProvider } from '../../shared/records/publishing/push-key.ts';

const hosts = {
  github: 'https://github.com',
  githubApi: 'https://api.github.com',
  appStoreSearch: 'https://itunes.apple.com',
  appStoreConnect: 'https://appstoreconnect.apple.com',
  appStoreConnectApi: 'https://api.appstoreconnect.apple.com',
  appleDeveloper: 'https://developer.apple.com',
  appleSignIn: 'https://idmsa.apple.com',
  applePush: 'https://api.push.apple.com',
  railwayApi: 'https://backboard.railway.com',
  vercelApi: 'https://api.vercel.com',
  playConsole: 'https://play.google.com',
  playMarketing: 'https://google.play',
  googleAccounts: 'https://accounts.google.com',
  modelVendor: 'https://api.deepseek.com',
} satisfies Record<`${HostingProvider}Api`, string> & Record<string, string>;

/** Every outside service but the cloud, without a last slash. Read an address when it is needed, never at import. */
export const serviceHosts: Readonly<typeof hosts> = hosts;

/** Stand-ins in the place of these services. */
export function replaceServiceHosts(standIns: Partial<typeof hosts>): void {
  Object.assign(hosts, standIns);
}

const isService = (name: string): name is keyof typeof hosts => Object.hasOwn(hosts, name);

/** `TOVA_SERVICE_HOSTS`, a JSON object, names other addresses. Never called in a packaged application. */
export function chooseServiceHosts(env = process.env): void {
  if (!env.TOVA_SERVICE_HOSTS) return;
  const chosen: unknown = JSON.parse(env.TOVA_SERVICE_HOSTS);
  if (!isJsonObject(chosen)) throw new Error('TOVA_SERVICE_HOSTS is no JSON object');
  for (const [name, address] of Object.entries(chosen)) {
    if (!isService(name) || typeof address !== 'string' || !URL.canParse(address))
      throw new Error(`TOVA_SERVICE_HOSTS: "${name}" is no service with an address`);
    hosts[name] = address.replace(/\/$/, '');
  }
}
