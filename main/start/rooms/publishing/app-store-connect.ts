import { chat } from '../../../../shared/bridge/areas/chat.ts';
import { appStore } from '../../../../shared/bridge/areas/release/app-store.ts';
import { sideOf } from '../../../../shared/products/products.ts';
import type { ChatHooks } from '../../../agent/chat/hooks.ts';
import type { PublishContext } from '../../../publishing/publish-context.ts';
import { registerAppStoreAutomation } from '../../../stores/apple/operations.ts';
import type { Sites } from '../../../stores/apple/sites.ts';
import type { PackLoader } from '../../../stores/pack/pack-loader.ts';
import type { House } from '../../shell.ts';

/** What is clicked in App Store Connect of the person's own account. */
export function offerAppStoreConnect(
  { window, desktop }: House,
  parts: PublishContext & { pack: PackLoader; sites: Sites },
) {
  const { bindTools, isBinding } = registerAppStoreAutomation({
    ...parts,
    dialogs: desktop.dialogs,
    sendBindState: (state) => window.push(appStore.onAppleBindState, state),
    showBinding: (projectId) =>
      window.push(chat.onSessionEvent, { projectId, event: { type: 'apple_bind' } }),
  });
  const hooks = {
    storeTools: async (project) => (sideOf(project) === 'app' ? bindTools(project.id) : {}),
  } satisfies ChatHooks;
  return { isBinding, hooks };
}
