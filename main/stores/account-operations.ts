import { playStore } from '../../shared/bridge/areas/release/play-store.ts';
import type { PublishContext } from '../publishing/publish-context.ts';

/** The store accounts that the cloud keeps for the person. */
export function registerStoreAccounts({ handle, cloud }: Pick<PublishContext, 'handle' | 'cloud'>): void {
  handle(playStore.storeCredList, async () => (await cloud.storeCredentials()).credentials);
  handle(playStore.storeAccess, async (_page, platform) => (await cloud.storeAccess(platform)).access);
  handle(
    playStore.storeCredSet,
    async (_page, { platform, data }) => (await cloud.setStoreCredential(platform, data)).credentials,
  );
  handle(
    playStore.storeCredDelete,
    async (_page, platform) => (await cloud.deleteStoreCredential(platform)).credentials,
  );
  handle(
    playStore.storeCredShare,
    async (_page, { platform, shared }) =>
      (await cloud.patchStoreCredential(platform, { shared })).credentials,
  );
  handle(
    playStore.storeCredLinkConfirm,
    async (_page, { platform, linkConfirm }) =>
      (await cloud.patchStoreCredential(platform, { linkConfirm })).credentials,
  );
}
