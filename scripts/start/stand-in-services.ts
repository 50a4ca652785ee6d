import { hostAddresses } from '../../dev/hosts/addresses.ts';
import { appleStandIn } from '../../dev/stores/apple/addresses.ts';
import type { Apple } from '../../dev/stores/apple/apple.ts';
import { openDoor } from '../../dev/stores/open-door.ts';
import { replaceServiceHosts } from '../../main/settings/service-hosts.ts';
import type { SiteBrowsers } from '../../main/stores/apple/sites.ts';

/** With the local cloud every address of Apple leads to a stand-in, from profiles that know no real sign-in. */
export async function standInForApple(
  stateFolder: string,
  cloudUrl: string,
  tested: boolean,
): Promise<SiteBrowsers> {
  const reviewsOf: Apple['reviewsOf'] = async (ascAppId) => {
    const response = await fetch(`${cloudUrl}/stand-in/app-store/${encodeURIComponent(ascAppId)}/reviews`);
    return (await response.json()).reviews;
  };
  let loaded: Promise<Apple> | undefined;
  const apple = () => {
    loaded ??= import('../../dev/stores/apple/apple.ts').then(({ Apple }) =>
      Object.assign(new Apple(stateFolder), { reviewsOf }),
    );
    return loaded;
  };
  const sites = await openDoor(async () => {
    const { appleServer } = await import('../../dev/stores/apple/server.ts');
    return appleServer(await apple());
  });
  const push = await openDoor(async () => {
    const { pushService } = await import('../../dev/stores/apple/push-service.ts');
    return pushService(await apple());
  });
  const { hosts, browsers } = appleStandIn(sites.port);
  replaceServiceHosts({ ...hosts, applePush: `http://127.0.0.1:${push.port}` });
  return { ...browsers, flags: [...browsers.flags, ...(tested ? ['--remote-debugging-port=0'] : [])] };
}

/** The hosting services too, so that a stand-in's push key never replaces a real one. */
export async function standInForHosts(stateFolder: string): Promise<void> {
  const { port } = await openDoor(async () => {
    const { backendsOfOwnApps } = await import('../../dev/hosts/backends.ts');
    const { hostsServer } = await import('../../dev/hosts/server.ts');
    return hostsServer(backendsOfOwnApps(stateFolder));
  });
  replaceServiceHosts(hostAddresses(`http://127.0.0.1:${port}`));
}
