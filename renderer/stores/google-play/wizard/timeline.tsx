import { closedTestFigures } from '../../../../shared/release/closed-test.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Fold } from '../../../ui/controls/fold.tsx';
import { clockTime, shortDate } from '../../../ui/labels/dates.ts';
import { useT } from '../../../ui/language/locale.ts';
import { outsideAddresses } from '../../../ui/links/outside-addresses.ts';
import { OutsideLink } from '../../../ui/links/outside-links.tsx';
import { useWizard } from '../wizard-context.ts';

/** 3/7 09:05. */
const dayAndTime = (time: string | undefined) => (time ? `${shortDate(time)} ${clockTime(time)}` : '-');

function RequirementLine() {
  const t = useT(releaseMessages);
  const { workflow } = useWizard();
  const { requirements, testersReview: review } = workflow;
  if (!requirements) return null;
  if (requirements.closedTestRequired === false) return <p>{t('release.reqNotRequired')}</p>;
  const { optedInTesters: joined, source } = requirements;
  const { needPeople: testers, needDays: days } = closedTestFigures(workflow);
  return (
    <p>
      {t('release.reqPrefix')} <b>{t('release.reqTesters', { n: testers })}</b> ·{' '}
      <b>{t('release.reqDays', { d: days })}</b>
      {typeof joined === 'number' && ` · ${t('release.optedIn', { n: joined })}`}{' '}
      {source === 'default' && <span className="muted">{t('release.reqDefault')}</span>}
      {review && <br />}
      {review?.state === 'live' &&
        t('release.testersLive', { time: dayAndTime(review.liveAt ?? review.since) })}
      {review?.state === 'review' && t('release.testersReview', { time: dayAndTime(review.since) })}
      {review && review.state !== 'live' && review.state !== 'review' && t('release.testersPending')}
    </p>
  );
}

/** What Google asks of the account, and how long the whole way takes. */
export function Timeline() {
  const t = useT(releaseMessages);
  return (
    <Fold className="timeline" summary={t('release.timelineTitle')}>
      <div className="stack">
        <RequirementLine />
        <p className="muted">
          {t('release.closedPurpose')} {t('release.joinNotEmailCount')} {t('release.testDurationLater')}
        </p>
        <ol className="numbered muted">
          {([1, 2, 3, 4, 5] as const).map((n) => (
            <li key={n}>{t(`release.timeline${n}`)}</li>
          ))}
        </ol>
        <p>
          {t('release.timelineNote')}{' '}
          <OutsideLink href={outsideAddresses.testingRequirements}>
            {t('release.officialRequirements')}
          </OutsideLink>
        </p>
      </div>
    </Fold>
  );
}
