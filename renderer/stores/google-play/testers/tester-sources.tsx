import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { TextArea } from '../../../ui/controls/field.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Progress } from '../../../ui/lists/steps.tsx';
import { Sign } from '../../../ui/signs/sign.tsx';
import { ShareBlock } from '../pieces/share-block.tsx';
import { useWizard } from '../wizard-context.ts';
import { type PoolView, useTesterPool } from './use-tester-pool.ts';

/** Where testers come from: one's own people at the left, the pool at the right. */
export function TesterSources() {
  const t = useT(releaseMessages);
  const wizard = useWizard();
  const pool = useTesterPool();
  const n = wizard.emails.length;
  const count = t('release.testersCount', { n, need: wizard.requiredTesters });
  return (
    <>
      <div className="release-sources-progress">
        <Progress value={n / Math.max(1, wizard.requiredTesters)} label={count} />
        <p className="acts">
          <b>{count}</b>
          <span>{t('release.testersOwn', { n: n - pool.fromPool })}</span>
          <span>{t('release.testersFromPool', { n: pool.fromPool })}</span>
          <span className="muted">
            {wizard.testerShortage
              ? t('release.testersShort', { n: wizard.testerShortage })
              : t('release.testersEnough')}
          </span>
        </p>
      </div>
      <div className="pair">
        <div className="part">
          <h3>{t('release.sourceOwn')}</h3>
          <p className="muted">{t('release.sourceOwnHint')}</p>
          <TextArea
            label={t('release.testersEmails')}
            help={t('release.emailCount', { n })}
            rows={5}
            placeholder="friend@example.com"
            spellCheck={false}
            value={wizard.testerText}
            disabled={wizard.saving || wizard.readOnly}
            onChange={({ target }) => wizard.editTesterText(target.value)}
          />
          <div className="stack">
            <h4>{t('release.askEmailsTitle')}</h4>
            <ShareBlock
              text={t('release.askEmailsText', {
                name: wizard.draft.listing.title.trim() || wizard.project.name,
              })}
              disabled={wizard.saving}
            />
          </div>
        </div>
        <TesterPoolPart pool={pool} />
      </div>
    </>
  );
}

function TesterPoolPart({ pool }: { pool: PoolView }) {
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
