import type { UserProfile } from '../../shared/bridge/areas/account.ts';
import { Avatar } from '../ui/lists/marks.tsx';

export interface UserAvatarProps {
  profile: Pick<UserProfile, 'nickname' | 'avatar'> | null;
  email?: string | null;
  size?: number;
  /** Nobody is signed in. */
  off?: boolean;
}

/** The person's picture, else the first letter of their name. */
export const UserAvatar = ({ profile, email, size = 22, ...look }: UserAvatarProps) => (
  <Avatar
    kind="person"
    name={profile?.nickname || email || '?'}
    picture={profile?.avatar ?? undefined}
    size={size}
    {...look}
  />
);
