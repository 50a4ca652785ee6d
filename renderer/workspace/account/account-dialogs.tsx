import { lazy, Suspense } from 'react';
import { useProfile } from '../../account/profile.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { useT } from '../../ui/language/locale.ts';
import { patch, useStore } from '../../ui/store.ts';
import { backfill, runRepoBackfill } from '../cloud/backfill/repo-backfill.ts';
import { useShownMessages } from '../conversation/shown-messages.ts';
import { dialogs } from '../state/dialogs.ts';
import { products, useSelectedEndpoint } from '../state/products.ts';
import { session } from '../state/session.ts';
import { feedbackPreview } from './feedback-preview.ts';
import { refreshUsage } from './usage-summary.ts';

const SettingsModal = lazy(async () => ({
  default: (await import('../../settings/settings-modal.tsx')).SettingsModal,
}));
const UsageModal = lazy(async () => ({
  default: (await import('../../settings/usage/usage-modal.tsx')).UsageModal,
}));
const FeedbackDialog = lazy(async () => ({
  default: (await import('../../settings/feedback-dialog.tsx')).FeedbackDialog,
}));
const ProfileEditor = lazy(async () => ({
  default: (await import('../../account/profile/profile-editor.tsx')).ProfileEditor,
}));

const close = () => patch(dialogs, { account: undefined });

function closeUsage(): void {
  close();
  refreshUsage();
}

/** What the account menu opens. */
export function AccountDialogs() {
  const open = useStore(dialogs, ({ account }) => account);
  const user = useStore(session, ({ auth }) => auth?.user);
  const projects = useStore(products, (state) => state.projects);
  const repoPending = useStore(backfill, ({ pending }) => pending.length);
  const profile = useProfile(user?.id);
  const email = user?.email ?? '';
  return (
    <Suspense>
      {open === 'settings' && (
        <SettingsModal
          loggedIn={Boolean(user)}
          repoPending={repoPending}
          onBackfill={runRepoBackfill}
          onClose={close}
        />
      )}
      {open === 'usage' && <UsageModal projects={projects} onClose={closeUsage} />}
      {open === 'feedback' && <Feedback email={email} />}
      {open === 'profile' && user && (
        <ProfileEditor userId={user.id} email={email} profile={profile} onClose={close} />
      )}
    </Suspense>
  );
}

function Feedback({ email }: { email: string }) {
  const t = useT(workspaceMessages);
  const selected = useSelectedEndpoint();
  const messages = useShownMessages();
  const speakers = { user: t('feedback.you'), assistant: t('sidebar.brand') };
  const preview = selected ? feedbackPreview(selected.name, messages, speakers) : '';
  return <FeedbackDialog projectId={selected?.id} email={email} preview={preview} onClose={close} />;
}
