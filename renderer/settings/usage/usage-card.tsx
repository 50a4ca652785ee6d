import './usage-card.css';
import { type ReactNode, useEffect, useState } from 'react';
import type { UsageDetail, UsageTotals } from '../../../shared/bridge/areas/cloud.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { Mascot } from '../../ui/boat/mascot.tsx';
import { Button, IconButton, LinkButton } from '../../ui/controls/button.tsx';
import { Tabs } from '../../ui/controls/choices.tsx';
import { useStored } from '../../ui/hooks/stored.ts';
import type { Loaded } from '../../ui/hooks/use-loaded.ts';
import { Caret } from '../../ui/icons/icon.tsx';
import { formatCompactNumber } from '../../ui/labels/numbers.ts';
import { useT } from '../../ui/language/locale.ts';
import { setUsageCardHidden, useUsageCardHidden } from './usage-card-hidden.ts';
import { addUsage, cachedShare, largestDay, sparkHeight } from './usage-figures.ts';
import { useAnimatedNumber } from './use-animated-number.ts';
import { useLiveUsage } from './use-live-usage.ts';
import { useUsageDetail } from './use-usage-detail.ts';

const usageCardDays = 14;
const hiddenNoteMs = 5000;

export interface UsageCardProps {
  /** Changes whenever usage may have changed. */
  stamp: unknown;
  onOpen: () => void;
}

/** Today's AI steps of whoever is signed in, counting up while Tova works. */
export function UsageCard({ stamp, onOpen }: UsageCardProps) {
  const t = useT(workspaceMessages);
  const detail = useUsageDetail(usageCardDays, stamp);
  const live = useLiveUsage(detail.value);
  const [form, setForm] = useStored('tova-usage-card');
  const hidden = useUsageCardHidden();
  const [noted, setNoted] = useState(false);
  if (noted && !hidden) setNoted(false);
  useEffect(() => {
    if (!noted) return;
    const timer = setTimeout(() => setNoted(false), hiddenNoteMs);
    return () => clearTimeout(timer);
  }, [noted]);

  if (hidden)
    return noted ? (
      <p className="ucard-note" role="status">
        {t('usage.cardHiddenNote')}
      </p>
    ) : null;
  const hide = () => {
    setUsageCardHidden(true);
    setNoted(true);
  };
  const hideButton = (
    <IconButton
      icon="x"
      size="small"
      className="hide"
      tabIndex={-1}
      title={t('usage.cardHide')}
      onClick={hide}
    />
  );
  const shown = { detail, live, hideButton };
  return form === 'open' ? (
    <OpenCard {...shown} onToggle={() => setForm('closed')} onOpen={onOpen} />
  ) : (
    <OneLine {...shown} onToggle={() => setForm('open')} />
  );
}

type Live = ReturnType<typeof useLiveUsage>;

interface FormProps {
  detail: Loaded<UsageDetail>;
  live: Live;
  hideButton: ReactNode;
  onToggle: () => void;
}

function OneLine({ detail, live, hideButton, onToggle }: FormProps) {
  const t = useT(workspaceMessages);
  const today = detail.value && addUsage(detail.value.todayTok, live.extra);
  const title = today?.tokens
    ? t('usage.cardSplit', {
        input: formatCompactNumber(today.input),
        pct: cachedShare(today),
        output: formatCompactNumber(today.output),
      })
    : t('usage.cardExpand');
  const line = () => {
    if (live.working) return `${t('usage.cardWorking')}…`;
    if (!today) return t(detail.state === 'failed' ? 'usage.loadFailed' : 'usage.loading');
    if (!today.tokens) return t('usage.cardTodayNone');
    return (
      <>
        {t('usage.cardToday')} · <b>{t('usage.calls', { n: today.calls })}</b>
      </>
    );
  };
  return (
    <div className="ucard ucard-one">
      <button type="button" tabIndex={-1} title={title} onClick={onToggle}>
        <Mascot size={20} working={live.working} gulping={Boolean(live.gulp)} />
        <span className="says">
          <span>{line()}</span>
          <span>{t('usage.cardFree')}</span>
        </span>
        <Gulp gulp={live.gulp} />
      </button>
      {hideButton}
    </div>
  );
}

function OpenCard({ detail, live, hideButton, onToggle, onOpen }: FormProps & { onOpen: () => void }) {
  const t = useT(workspaceMessages);
  const [tab, setTab] = useState<'todayTok' | 'total'>('todayTok');
  const data = detail.value;
  return (
    <section className="ucard open" aria-label={t('usage.title')}>
      <header>
        <Tabs
          label={t('usage.title')}
          value={tab}
          onChange={setTab}
          choices={[
            { value: 'todayTok', label: t('usage.cardToday') },
            { value: 'total', label: t('usage.cardRange', { days: usageCardDays }) },
          ]}
        />
        <Button
          look="ghost"
          size="small"
          className="only"
          title={t('usage.cardCollapse')}
          aria-label={t('usage.cardCollapse')}
          onClick={onToggle}
        >
          <Caret open />
        </Button>
        {hideButton}
      </header>
      {data ? (
        <>
          <UsageHero figures={addUsage(data[tab], live.extra)} gulp={live.gulp}>
            <Mascot
              size={44}
              working={live.working}
              gulping={Boolean(live.gulp)}
              energy={(data.todayTok.tokens + live.extra.tokens) / largestDay(data.by_day)}
            />
          </UsageHero>
          <UsageSparkline days={data.by_day} />
          <p className="ends">
            <span>{t('usage.cardDaysAgo', { days: usageCardDays - 1 })}</span>
            <span>{t('usage.cardToday')}</span>
          </p>
        </>
      ) : (
        <p className="ends">
          {t(detail.state === 'failed' ? 'usage.loadFailed' : 'usage.loading')}
          {detail.state === 'failed' && <LinkButton onClick={detail.reload}>{t('usage.retry')}</LinkButton>}
        </p>
      )}
      <footer className="ends">
        {t('usage.cardFree')}
        <LinkButton onClick={onOpen}>{t('usage.cardDetail')} ›</LinkButton>
      </footer>
    </section>
  );
}

function UsageHero(props: { figures: UsageTotals; gulp: Live['gulp']; children: ReactNode }) {
  const t = useT(workspaceMessages);
  const calls = useAnimatedNumber(props.figures.calls);
  return (
    <div className="hero" title={`${formatCompactNumber(props.figures.tokens)} token`}>
      {props.children}
      <p>
        <b>{calls}</b>
        {t('usage.cardSteps')}
      </p>
      <Gulp gulp={props.gulp} />
    </div>
  );
}

/** A new element for each call, so that it rises again. */
const Gulp = ({ gulp }: Pick<Live, 'gulp'>) =>
  gulp && (
    <span key={gulp.at} className="gulp">
      +{formatCompactNumber(gulp.tokens)}
    </span>
  );

function UsageSparkline({ days }: { days: UsageDetail['by_day'] }) {
  const largest = largestDay(days);
  return (
    <div className="spark">
      {days.map(({ date, tokens }, place) => (
        <i
          key={date}
          title={`${date} · ${formatCompactNumber(tokens)} token`}
          style={{ height: `${sparkHeight(tokens, largest)}%`, animationDelay: `${place * 22}ms` }}
        />
      ))}
    </div>
  );
}
