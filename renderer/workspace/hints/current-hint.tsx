import { useEffect } from 'react';
import { isProfileUnset, useProfile } from '../../account/profile.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { CoachHint } from '../../ui/hints/coach-hint.tsx';
import { useT } from '../../ui/language/locale.ts';
import { patch, useStore } from '../../ui/store.ts';
import { application } from '../state/application.ts';
import { openAccountDialog } from '../state/dialogs.ts';
import { session, signedInUserId } from '../state/session.ts';
import { markSeen, showHintAfter } from './show-hint.ts';

const hints = {
  tools: { target: 'tools', key: 'hint.tools' },
  preview: { target: 'preview', key: 'hint.preview' },
  phone: { target: 'preview-more', key: 'hint.phone' },
  rollback: { target: 'rollback-btn', key: 'hint.rollback' },
  shared: { target: 'shared', key: 'hint.shared' },
  queue: { target: 'composer', key: 'hint.steer' },
  profile: { target: 'account', key: 'hint.profile' },
} as const;

/** The one coach hint on the screen. */
export function CurrentHint() {
  const t = useT(workspaceMessages);
  const id = useStore(application, ({ hint }) => hint);
  useProfileHint();
  if (!id) return null;
  const { target, key } = hints[id];
  const close = () => patch(application, { hint: undefined });
  const offer = id === 'profile' && {
    ttlMs: 15_000,
    action: { label: t('profile.go'), onClick: () => openAccountDialog('profile') },
  };
  return (
    <CoachHint key={id} target={target} text={t(key)} onSeen={() => markSeen(id)} onDone={close} {...offer} />
  );
}

/** Who has been welcomed and has neither name nor picture is asked for them, once. */
function useProfileHint(): void {
  const isUnset = isProfileUnset(useProfile(useStore(session, signedInUserId)));
  const welcomed = useStore(application, ({ onboarding }) => onboarding?.welcomed);
  useEffect(() => (isUnset && welcomed ? showHintAfter('profile', 2500) : undefined), [isUnset, welcomed]);
}
