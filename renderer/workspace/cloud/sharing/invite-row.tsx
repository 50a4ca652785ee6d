import { type KeyboardEvent, useState } from 'react';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { TextField } from '../../../ui/controls/field.tsx';
import { isComposing } from '../../../ui/controls/input/is-composing.ts';
import { useT } from '../../../ui/language/locale.ts';

interface InviteRowProps {
  full: boolean;
  busy: boolean;
  /** Answers whether the invitation went out; a mistyped address stays to be mended. */
  onInvite: (email: string) => Promise<boolean>;
}

export function InviteRow({ full, busy, onInvite }: InviteRowProps) {
  const t = useT(workspaceMessages);
  const [typed, setTyped] = useState('');
  const email = typed.trim();
  const invite = async () => (await onInvite(email)) && setTyped('');
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Enter' && email && !isComposing(event.nativeEvent)) invite();
  };
  return (
    <div className="invite-row">
      <TextField
        type="email"
        autoFocus
        placeholder={t('share.emailPlaceholder')}
        aria-label={t('share.emailPlaceholder')}
        help={full && t('share.full')}
        value={typed}
        readOnly={busy}
        disabled={full}
        onChange={(event) => setTyped(event.target.value)}
        onKeyDown={onKeyDown}
      />
      <Button look="primary" busy={busy} disabled={full || !/.@.+\../.test(email)} onClick={invite}>
        {t('share.invite')}
      </Button>
    </div>
  );
}
