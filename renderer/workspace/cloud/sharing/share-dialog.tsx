import './share-dialog.css';
import { useState } from 'react';
import type { ShareMember, ShareMembers, SyncStatus } from '../../../../shared/bridge/areas/sync.ts';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { SpinnerLine } from '../../../ui/controls/tide.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useLoaded } from '../../../ui/hooks/use-loaded.ts';
import { currentT, useT } from '../../../ui/language/locale.ts';
import { useConfirm } from '../../../ui/modal/confirm.tsx';
import { Modal } from '../../../ui/modal/modal.tsx';
import { ErrorNotice, Notice } from '../../../ui/notices/notice.tsx';
import { InviteRow } from './invite-row.tsx';
import { MemberList } from './member-list.tsx';

const mostPeople = 5;

async function loadSharing(projectId: string): Promise<{ status: SyncStatus; people?: ShareMembers }> {
  const status = await velmora.syncStatus(projectId, true);
  if (status.collaboration === 'unknown') {
    const reason = status.collaborationError ?? currentT(workspaceMessages)('share.unavailable');
    throw Object.assign(new Error(reason), { forUser: !status.collaborationError });
  }
  return { status, people: status.shared && (await velmora.shareMembers(projectId)) };
}

interface ShareDialogProps {
  project: ProjectRecord;
  /** What was known before the cloud is asked. */
  status?: SyncStatus;
  onClose: () => void;
  onLeft: () => void;
}

/** Who works on a project: its owner invites and removes, a member can leave. */
export function ShareDialog({ project, status: known, onClose, onLeft }: ShareDialogProps) {
  const t = useT(workspaceMessages);
  const { id, name } = project;
  // Each newer status may come of somebody who has joined.
  const sharing = useLoaded(id, () => loadSharing(id), known);
  const [question, ask] = useConfirm(t('confirm.cancel'));
  const [notice, setNotice] = useState('');
  const { run, busy, error } = useAction(async (work: () => Promise<unknown>, done: string = '') => {
    setNotice('');
    await work();
    setNotice(done);
    return true;
  });
  const show = (people: ShareMembers) => sharing.replace((now) => ({ ...now, people }));

  const invite = async (email: string) =>
    (await run(() => velmora.shareInvite(id, email).then(show), t('share.sent', { email }))) === true;
  const cancelInvite = (invite_id: string) => run(() => velmora.shareRemove(id, { invite_id }).then(show));
  async function remove({ user_id, name, email }: ShareMember) {
    const title = t('share.removeTitle', { name: name || email });
    if (await ask({ title, body: t('share.removeBody'), ok: t('share.remove'), danger: true }))
      run(() => velmora.shareRemove(id, { user_id }).then(show));
  }
  async function leave() {
    const title = t('share.leaveTitle');
    if (await ask({ title, body: t('share.leaveBody'), ok: t('share.leave'), danger: true }))
      run(() => velmora.deleteProject(id, true).then(onLeft));
  }

  const { status, people } = sharing.value ?? {};
  const isOwner = status?.collaboration === 'owner' && people?.role !== 'editor';
  const owner = status?.sharedFrom ?? known?.sharedFrom;
  const count = people ? people.members.length + people.invites.length : 1;
  const retry = sharing.state === 'failed' && (
    <LinkButton onClick={sharing.reload}>{t('share.retry')}</LinkButton>
  );
  return (
    <Modal
      title={t(isOwner ? 'share.title' : 'share.membersTitle', { name })}
      className="share"
      onClose={busy ? undefined : onClose}
    >
      {isOwner && <p className="muted">{t('share.intro')}</p>}
      {owner && !status?.removed && <p className="muted">{t('share.from', { name: owner })}</p>}
      {sharing.state === 'loading' && <SpinnerLine>{t('share.checking')}</SpinnerLine>}
      {status?.removed && <Notice tone="danger">{t('share.removed')}</Notice>}
      {isOwner && <InviteRow full={count >= mostPeople} busy={busy} onInvite={invite} />}
      {notice && (
        <Notice tone="success" live>
          {notice}
        </Notice>
      )}
      <ErrorNotice error={error || sharing.error} action={retry} />
      {people && (
        <MemberList
          people={people}
          isOwner={isOwner}
          busy={busy}
          onRemove={remove}
          onCancelInvite={cancelInvite}
        />
      )}
      <ul className="rules">
        <li>{t('share.rule1')}</li>
        <li>{t('share.rule2')}</li>
        <li>{t('share.rule3')}</li>
      </ul>
      {status?.collaboration === 'editor' && (
        <LinkButton look="danger" className="leave" disabled={busy} onClick={leave}>
          {t('share.leave')}
        </LinkButton>
      )}
      {question}
    </Modal>
  );
}
