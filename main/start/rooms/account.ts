import { account } from '../../../shared/bridge/areas/account.ts';
import { askForAccount } from '../../account/ask-for-account.ts';
import { type FetchAvatar, makeFetchAvatar } from '../../account/avatar.ts';
import { registerAccountOperations } from '../../account/operations.ts';
import { AuthSession } from '../../account/session.ts';
import type { LocalModelKeys } from '../../agent/chat/local-model-keys.ts';
import { type CloudClient, createCloudClient } from '../../cloud/client.ts';
import { loadReplayStore } from '../../cloud/replay/store.ts';
import type { House, Shell } from '../shell.ts';
import type { WindowSlot } from '../window/window-slot.ts';

/** Who is signed in, and the cloud as that person reaches it. */
export interface Account {
  session: AuthSession;
  cloud: CloudClient;
  fetchAvatar: FetchAvatar;
  /** Signs in with an address of the `velmora` scheme that is meant for that. */
  openLink(url: string): Promise<void>;
}

export async function openAccount(
  { application, windows, desktop, cloudUrl }: Shell,
  { window, keys }: { window: WindowSlot; keys: LocalModelKeys },
): Promise<Account> {
  const session = new AuthSession({
    userData: application.folders.userData,
    hasLocalKey: keys.deepseekApiKey !== null,
    cloudUrl,
    secrets: desktop.secrets,
    openUrl: (url) => desktop.openUrl(url),
    confirmAccount: async (email) => {
      await window.current?.show();
      return askForAccount(windows.services.ask, email);
    },
  });
  await session.init();
  const replay = loadReplayStore(application.packaged);
  if (replay) console.log('[replay] 只读预演:', [...replay.apps.keys()].join(', '));
  const cloud = createCloudClient({ session, version: application.version, replay });
  return {
    session,
    cloud,
    fetchAvatar: makeFetchAvatar(),
    async openLink(url) {
      if (await session.handleDeepLink(url)) await window.current?.show();
    },
  };
}

export function offerAccount(
  { window, registry, desktop }: House,
  { account: { session, cloud, fetchAvatar } }: { account: Account },
): void {
  session.onChange((state) => window.push(account.onAuthChanged, state));
  registerAccountOperations({
    handle: registry.registerHandler,
    session,
    cloud,
    fetchAvatar,
    secrets: desktop.secrets,
  });
}
