import { useState } from 'react';
import { pushKeyMessages } from '../../../messages/push-key/push-key-messages.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { TextField } from '../../../ui/controls/field.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { outsideAddresses } from '../../../ui/links/outside-addresses.ts';
import { OutsideLink } from '../../../ui/links/outside-links.tsx';
import { Failure } from '../../../ui/notices/failure.tsx';
import type { PushPiece } from '../push-state.ts';
import { pickPushKey } from './pick-push-key.ts';

export function PushKeyManualPick({ projectId, teamId = '', onState }: PushPiece & { teamId?: string }) {
  const t = useT(pushKeyMessages);
  const [team, setTeam] = useState(teamId);
  const pick = useAction(async () => onState(await pickPushKey(projectId, team)));
  return (
    <div className="ipush-steps">
      <ol className="numbered">
        <li>
          {t('step1')} <OutsideLink href={outsideAddresses.appleAddKey}>{t('openApple')} ↗</OutsideLink>
        </li>
        <li>{t('step2')}</li>
        <li>{t('step3')}</li>
      </ol>
      <p className="remark ipush-limit">
        <Icon name="alert" size={12} />
        {t('limit')}
      </p>
      <div className="ipush-pick">
        <TextField
          label={t('teamId')}
          placeholder="A1B2C3D4E5"
          spellCheck={false}
          value={team}
          // Cut after trimming: `maxLength` would take the last character of one pasted with a space before it.
          onChange={({ target }) => setTeam(target.value.trim().toUpperCase().slice(0, 10))}
        />
        <Button busy={pick.busy} disabled={!/^[A-Z0-9]{10}$/.test(team)} onClick={pick.run}>
          {t(pick.busy ? 'picking' : 'pick')}
        </Button>
      </div>
      <p className="remark">{t('teamHint')}</p>
      <Failure error={pick.error} />
    </div>
  );
}
