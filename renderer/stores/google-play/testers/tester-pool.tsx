import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Sign } from '../../../ui/signs/sign.tsx';
import { useWizard } from '../wizard-context.ts';
import type { PoolView } from './use-tester-pool.ts';

export function TesterPoolPart({ pool }: { pool: PoolView }) {
  const t = useT(releaseMessages);
  const { emails, saving, readOnly, testerShortage } = useWizard();
  const { members, others, runPoolAction } = pool;
  const disabled = saving || pool.busy;
  const refresh = (
    <LinkButton disabled={pool.busy} onClick={pool.refreshTesterPool}>
      {t('release.poolRefresh')}
    </LinkButton>
  );
  const pickLabel = !testerShortage
    ? 'release.poolFull'
    : members
      ? 'release.poolPick'
      : 'release.poolNobody';
  return (
    <div className="part release-pool">
      <h3>{t('release.poolTitle')}</h3>
      <p className="muted">{t('release.poolHint')}</p>
      {pool.joined ? (
        <>
          <p>
            <Sign is="passed" /> {t('release.poolJoined', { email: pool.email })}&nbsp;·{' '}
            <LinkButton disabled={disabled} onClick={() => runPoolAction('leave')}>
              {t('release.poolLeave')}
            </LinkButton>
          </p>
          <div className="stack">
            <h4>
              {t('release.poolOthersTitle', { n: members })}&nbsp;· {refresh}
            </h4>
            <ul className="release-pool-list">
              {others.map((email) => (
                <li key={email}>
                  {email}{' '}
                  {emails.includes(email.toLowerCase()) && (
                    <small className="muted">{t('release.poolInList')}</small>
                  )}
                </li>
              ))}
              {!others.length && <li className="muted">{t('release.poolNobody')}</li>}
            </ul>
          </div>
          <div className="acts">
            <Button
              disabled={disabled || readOnly || !testerShortage || !members}
              onClick={() => runPoolAction('pick')}
            >
              {t(pickLabel, { n: Math.min(members, testerShortage) })}
            </Button>
          </div>
        </>
      ) : (
        <>
          <p>
            {t('release.poolCountLocked', { n: members })}&nbsp;· {refresh}
          </p>
          <div className="acts">
            <Button disabled={disabled} onClick={() => runPoolAction('join')}>
              {t('release.poolJoin')}
            </Button>
            <small>{t('release.poolJoinHint')}</small>
          </div>
        </>
      )}
      {pool.message && <p role="status">{pool.message}</p>}
      <p className="remark">{t('release.poolReciprocal')}</p>
    </div>
  );
}
