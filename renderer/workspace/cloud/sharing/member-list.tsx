import type { ShareMember, ShareMembers } from '../../../../shared/bridge/areas/sync.ts';
import { UserAvatar } from '../../../account/user-avatar.tsx';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Ledger } from '../../../ui/lists/ledger.tsx';

interface MemberListProps {
  people: ShareMembers;
  /** Only the owner sends anybody away. */
  isOwner: boolean;
  busy: boolean;
  onRemove: (member: ShareMember) => void;
  onCancelInvite: (inviteId: string) => void;
}

export function MemberList({ people, isOwner, busy, onRemove, onCancelInvite }: MemberListProps) {
  const t = useT(workspaceMessages);
  return (
    <Ledger>
      {people.members.map((member) => (
        <li key={member.user_id}>
          <UserAvatar
            profile={{ nickname: member.name, avatar: member.avatar }}
            email={member.email}
            size={28}
          />
          <div className="says">
            <b>{member.name || member.email}</b>
            <small>{member.email}</small>
          </div>
          <span className="role">{t(member.role === 'owner' ? 'share.roleOwner' : 'share.roleEditor')}</span>
          {isOwner && member.role !== 'owner' && (
            <LinkButton look="danger" disabled={busy} onClick={() => onRemove(member)}>
              {t('share.remove')}
            </LinkButton>
          )}
        </li>
      ))}
      {people.invites.map(({ id, email, registered }) => (
        <li key={id}>
          <UserAvatar profile={null} email={email} size={28} off />
          <div className="says">{email}</div>
          <span className="role">{t(registered ? 'share.pending' : 'share.pendingSignup')}</span>
          {isOwner && (
            <LinkButton look="quiet" disabled={busy} onClick={() => onCancelInvite(id)}>
              {t('share.cancelInvite')}
            </LinkButton>
          )}
        </li>
      ))}
    </Ledger>
  );
}
