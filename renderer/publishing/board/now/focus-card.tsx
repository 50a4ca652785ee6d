import './focus-card.css';
import type { ReactNode } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { Hull, type HullProps } from '../../../ui/boat/hull.tsx';
import { DoneSoFar } from '../../../ui/boat/slip.tsx';
import { SpinnerLine } from '../../../ui/controls/tide.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import { Sign } from '../../../ui/signs/sign.tsx';
import { ActButtons, type ActRunner } from './act-buttons.tsx';
import type { FocusCardSpec } from './cards/focus-card-spec.ts';

interface FocusCardProps extends ActRunner {
  now: FocusCardSpec;
  boat: HullProps;
  /** The checkup runs by itself. */
  checking: boolean;
  /** What a submission begun here is doing. */
  submitting?: string;
  /** Why the work has failed that its button begins again. */
  failure?: string;
}

/** The one thing to do now, with the button that does it. */
export function FocusCard({ now, boat, checking, submitting, failure = '', ...acts }: FocusCardProps) {
  const t = useT(publishMessages);
  return (
    <Now now={now} boat={boat} status={checking && <SpinnerLine>{t('focus.checkingNote')}</SpinnerLine>}>
      {/* what the last act had to say belongs to the situation it was done in */}
      <ActButtons key={now.title} primary={now.primary} others={now.others} {...acts} />
      <div role="status">{submitting && <p className="remark">{submitting}</p>}</div>
      <Failure error={failure} />
    </Now>
  );
}

export function FocusCardLoading({ boat }: { boat: HullProps }) {
  const t = useT(publishMessages);
  return (
    <Now
      busy
      boat={boat}
      now={{ sign: 'working', title: t('focus.loadingTitle'), text: t('focus.loadingText') }}
    />
  );
}

interface NowProps extends Pick<FocusCardProps, 'now' | 'boat'> {
  busy?: boolean;
  /** How far the work has come, from 0 to 1; without it a mark moves instead. */
  share?: number;
  stopped?: boolean;
  status?: ReactNode;
  children?: ReactNode;
}

/** No card: a title, a reason, what can be done, and the boat on its line. */
export function Now({ now, boat, busy, share, stopped, status, children }: NowProps) {
  const { sign, title, text } = now;
  const t = useT(publishMessages);
  return (
    <section className="focus-card" aria-label={t('focus.now')} aria-busy={busy}>
      <div>
        <header>
          <small>{t('focus.now')}</small>
          {status}
        </header>
        <h2 aria-live="polite">
          <Sign is={sign} />
          {title}
        </h2>
        {text && <p>{text}</p>}
        {sign === 'working' && share === undefined && <i className="focus-bar" />}
        {children}
      </div>
      <Hull {...boat} />
      {share !== undefined && (
        <DoneSoFar percent={100 * share} label={stopped ? undefined : title} stopped={stopped} />
      )}
    </section>
  );
}
