import { useEffect } from 'react';
import { isProfileUnset, useProfile } from '../../account/profile.ts';
import { CoachHint } from '../../common/hints/coach-hint.tsx';
import { useT } from '../../common/language/locale.ts';
import { patch, useStore } from '../../common/store.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { application } from '../state/application.ts';
import { openAccountDialog } from '../state/dialogs.ts';
import { session } from '../state/session.ts';
import { showHintAfter } from './show-hint.ts';

const hints = {
  // That line stands right above the composer: below it, the hint would cover both.
  tools: { target: 'tools', side: 'above', key: 'hint.tools' },
  preview: { target: 'preview', side: 'below', key: 'hint.preview' },
  phone: { target: 'preview-more', side: 'below', key: 'hint.phone' },
  rollback: { target: 'rollback-btn', side: 'below', key: 'hint.rollback' },
  shared: { target: 'shared', side: 'below', key: 'hint.shared' },
  queue: { target: 'composer', side: 'above', key: 'hint.steer' },
  profile: { target: 'account', side: 'above', key: 'hint.profile' },
} as const;

/** The one coach hint on the screen. */
export function CurrentHint() {
  const t = useT(workspaceMessages);
  const id = useStore(application, ({ hint }) => hint);
  useProfileHint();
  if (!id) return null;
  const { target, side, key } = hints[id];
  const close = () => patch(application, { hint: undefined });
  const offer = id === 'profile' && {
    ttlMs: 15_000,
    action: { label: t('profile.go'), onClick: () => openAccountDialog('profile') },
  };
  return <CoachHint key={id} target={target} side={side} text={t(key)} onDone={close} {...offer} />;
}

/** Who has been welcomed and has neither name nor picture is asked for them, once. */
function useProfileHint(): void {
  const isUnset = isProfileUnset(useProfile(useStore(session, ({ auth }) => auth?.user?.id)));
  const welcomed = useStore(application, ({ onboarding }) => onboarding?.welcomed);
  useEffect(() => (isUnset && welcomed ? showHintAfter('profile', 2500) : undefined), [isUnset, welcomed]);
}
