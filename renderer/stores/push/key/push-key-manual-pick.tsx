import { useState } from 'react';
import { Button } from '../../../common/controls/button.tsx';
import { TextField } from '../../../common/controls/field.tsx';
import { useAction } from '../../../common/hooks/use-action.ts';
import { Icon } from '../../../common/icons/icon.tsx';
import { useT } from '../../../common/language/locale.ts';
import { pushKeyMessages } from '../../../messages/push-key/push-key-messages.ts';
import { OutsideLink } from '../../../publishing/pieces/links.tsx';
import { Failure } from '../../../publishing/pieces/notices.tsx';
import { outsideAddresses } from '../../../publishing/pieces/outside-addresses.ts';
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
      <p className="pub-hint ipush-limit">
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
      <p className="pub-hint">{t('teamHint')}</p>
      <Failure error={pick.error} />
    </div>
  );
}
