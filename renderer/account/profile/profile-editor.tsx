import './profile-editor.css';
import { useState } from 'react';
import type { ProfilePatch, UserProfile } from '../../../shared/bridge/areas/account.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { Button, LinkButton } from '../../ui/controls/button.tsx';
import { TextField } from '../../ui/controls/field.tsx';
import { isComposing } from '../../ui/controls/input/is-composing.ts';
import { useFilePicker } from '../../ui/controls/input/use-file-picker.tsx';
import { useAction } from '../../ui/hooks/use-action.ts';
import { useT } from '../../ui/language/locale.ts';
import { Modal } from '../../ui/modal/modal.tsx';
import { ErrorNotice } from '../../ui/notices/notice.tsx';
import { setProfileCache } from '../profile.ts';
import { UserAvatar } from '../user-avatar.tsx';
import { cropAvatar } from './crop-avatar.ts';

export interface ProfileEditorProps {
  userId: string;
  email: string;
  profile: UserProfile | null;
  onClose: () => void;
}

export function ProfileEditor({ userId, email, profile, onClose }: ProfileEditorProps) {
  const t = useT(workspaceMessages);
  // Both are missing until the person changes them, so a profile that arrives late is shown and not erased.
  const [typed, setTyped] = useState<string>();
  const [picture, setPicture] = useState<string | null>();
  const [isBadImage, setBadImage] = useState(false);
  const savedName = profile?.nickname ?? '';
  const nickname = (typed ?? savedName).trim();
  const avatar = picture === undefined ? (profile?.avatar ?? null) : picture;
  const isCustom = picture === undefined ? profile?.avatarCustom : picture !== null;

  const crop = useAction((file: File) => cropAvatar(file).then(setPicture, () => setBadImage(true)));
  const { run, busy, error } = useAction(async () => {
    if (crop.busy) return; // a large picture takes seconds, and would be left behind
    setBadImage(false);
    const changes: ProfilePatch = {
      ...(nickname !== savedName && { nickname }),
      ...(picture !== undefined && { avatar: picture }),
    };
    if (Object.keys(changes).length > 0) setProfileCache(userId, await velmora.profileUpdate(changes));
    onClose();
  });
  const picker = useFilePicker((file) => {
    setBadImage(false);
    crop.run(file);
  });

  const actions = (
    <>
      <Button disabled={busy} onClick={onClose}>
        {t('profile.cancel')}
      </Button>
      <Button look="primary" busy={busy} disabled={crop.busy} onClick={run}>
        {t('profile.save')}
      </Button>
    </>
  );
  return (
    <Modal
      title={t('profile.title')}
      className="profile-editor"
      actions={actions}
      onClose={busy ? undefined : onClose}
    >
      <div className="picture">
        <button
          type="button"
          tabIndex={-1}
          title={t('profile.changeAvatar')}
          disabled={busy || crop.busy}
          onClick={picker.open}
        >
          <UserAvatar profile={{ nickname, avatar }} email={email} size={64} />
          <small>{t('profile.change')}</small>
        </button>
        <div>
          <Button size="small" busy={crop.busy} disabled={busy} onClick={picker.open}>
            {t('profile.changeAvatar')}
          </Button>
          {isCustom && (
            <LinkButton look="quiet" disabled={busy || crop.busy} onClick={() => setPicture(null)}>
              {t('profile.removeAvatar')}
            </LinkButton>
          )}
          <small>{t('profile.avatarHint')}</small>
        </div>
        {picker.input}
      </div>
      <TextField
        autoFocus
        label={t('profile.nickname')}
        help={t('profile.nicknameHint')}
        placeholder={email.split('@')[0]}
        maxLength={30}
        value={typed ?? savedName}
        disabled={busy}
        onChange={({ target }) => setTyped(target.value)}
        onKeyDown={(event) => {
          if (event.key !== 'Enter' || isComposing(event.nativeEvent)) return;
          event.preventDefault(); // the key would go on to press the button that gets the focus back
          run();
        }}
      />
      <ErrorNotice error={isBadImage ? t('profile.badImage') : error} />
    </Modal>
  );
}
