import { useState } from 'react';
import type { AppleBindQuestion } from '../../../../../shared/bridge/areas/release/app-store.ts';
import { releaseMessages } from '../../../../messages/release/release-messages.ts';
import { velmora } from '../../../../ui/bridge.ts';
import { Button } from '../../../../ui/controls/button.tsx';
import { TextField } from '../../../../ui/controls/field.tsx';
import { useAction } from '../../../../ui/hooks/use-action.ts';
import { useT } from '../../../../ui/language/locale.ts';
import { outsideAddresses } from '../../../../ui/links/outside-addresses.ts';
import { OutsideLink } from '../../../../ui/links/outside-links.tsx';
import { Failure } from '../../../../ui/notices/failure.tsx';
import { bindAnswerOf } from './bind-rules.ts';

/** What Apple's pages didn't tell. */
export function AppleBindAskForm({ ask }: { ask: AppleBindQuestion }) {
  const t = useT(releaseMessages);
  const [phone, setPhone] = useState('');
  const [teamId, setTeamId] = useState('');
  const answer = bindAnswerOf(ask, { phone, teamId });
  const send = useAction(async () => answer && velmora.appleBindAnswer(answer));
  return (
    <form
      className="apple-ask stack"
      onSubmit={(event) => {
        event.preventDefault();
        send.run();
      }}
    >
      {ask.phone && (
        <>
          <p>{t('apple.askIntro')}</p>
          <p className="muted">{t('apple.askContact', { name: ask.name, email: ask.email })}</p>
          <TextField
            autoFocus
            type="tel"
            label={t('apple.askPhone')}
            placeholder="+62 812 3456 7890"
            value={phone}
            onChange={({ target }) => setPhone(target.value)}
          />
        </>
      )}
      {ask.teamId && (
        <>
          <p>{t('apple.askTeamIntro')}</p>
          <p>
            <OutsideLink href={outsideAddresses.appleMembership}>{t('apple.openMembership')}</OutsideLink>
          </p>
          <TextField
            autoFocus={!ask.phone}
            spellCheck={false}
            label={t('apple.askTeam')}
            placeholder="A1B2C3D4E5"
            value={teamId}
            onChange={({ target }) => setTeamId(target.value.trim())}
          />
        </>
      )}
      <div className="acts">
        <Button type="submit" look="primary" busy={send.busy} disabled={!answer}>
          {t('apple.continue')}
        </Button>
      </div>
      <Failure error={send.error} />
    </form>
  );
}
