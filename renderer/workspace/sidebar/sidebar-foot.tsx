import { AccountMenu } from '../../account/account-menu.tsx';
import { useUpdateState } from '../../settings/updates/use-update-state.ts';
import { UsageCard } from '../../settings/usage/usage-card.tsx';
import { usePolling } from '../../ui/hooks/time/use-polling.ts';
import { patch, useStore } from '../../ui/store.ts';
import { useSettingsEntries } from '../account/settings-entries.ts';
import { refreshUsage, usage30 } from '../account/usage-summary.ts';
import { application } from '../state/application.ts';
import { dialogs, openAccountDialog, openLogin, openUsage } from '../state/dialogs.ts';
import { session } from '../state/session.ts';
import { SeedBanner } from './seed-banner.tsx';
import { UpdateBanner } from './update-banner.tsx';

export function SidebarFoot() {
  const { auth } = useStore(session);
  const version = useStore(application, ({ appInfo }) => appInfo?.version);
  const usage = useStore(usage30);
  usePolling(refreshUsage, 15_000, usage === undefined);
  const update = useUpdateState();
  return (
    <div className="sidebar-foot">
      <SeedBanner />
      {update && <UpdateBanner update={update} />}
      {/* The account has controls on all sides, so its hint points at both. */}
      <div data-hint="account">
        {auth?.user && <UsageCard key={auth.user.id} stamp={usage} onOpen={openUsage} />}
        <AccountMenu
          {...useSettingsEntries()}
          auth={auth}
          version={version}
          usage30={usage}
          update={update}
          onLogin={openLogin}
          onUsage={openUsage}
          onProfile={() => openAccountDialog('profile')}
          onTrash={() => patch(dialogs, { trash: true })}
        />
      </div>
    </div>
  );
}
