import './settings.css';
import type { ReactNode } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import type { PublishPlatform, StorePlatform } from '../../../../shared/records/product-code.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { type AccountExtras, accountLine } from './account-line.ts';

interface StoreAccountBarProps {
  targets: readonly PublishPlatform[];
  extras: AccountExtras;
  /** The product has a build. */
  built: boolean;
  loggedIn: boolean;
  onSetup(os: StorePlatform): void;
  /** At the end of the last line. */
  extra?: ReactNode;
}

/** One line for each store. */
export function StoreAccountBar({ targets, extra, ...shared }: StoreAccountBarProps) {
  const systems = targets.filter((target) => target !== 'web');
  return systems.map((os) => (
    <StoreLine key={os} os={os} extra={os === systems.at(-1) && extra} {...shared} />
  ));
}

function StoreLine({
  os,
  extras,
  built,
  loggedIn,
  onSetup,
  extra,
}: Omit<StoreAccountBarProps, 'targets'> & { os: StorePlatform }) {
  const t = useT(publishMessages);
  const { state, hasAccount, hosted, label, team, locked, problem, needsSetup } = accountLine(
    os,
    extras,
    built,
    loggedIn,
  );
  const name = hosted ? t('pubb.acc.hosted') : label || (team && t('pubb.acc.appleTeam', { team }));
  const isLoading = loggedIn && state === 'unknown';
  // Only there can a person connect their own Apple account beside the hosted one, or change the review contact.
  const settings = os === 'ios' && hasAccount && 'pubb.acc.settings';
  const link = problem ? 'pubb.acc.rebind' : needsSetup ? 'pubw.acc.manage' : settings;
  return (
    <div className="line pubb-acc">
      <Icon name="store" />
      <b>{os === 'ios' ? 'App Store' : 'Google Play'}</b>
      {!isLoading && <span className="muted">{hasAccount ? name : t(`pubw.acc.${state}`)}</span>}
      {hasAccount && hosted && label && <small>{label}</small>}
      {hasAccount && !hosted && <small>{t('pubb.acc.mine')}</small>}
      {locked && !problem && (
        <small title={t(os === 'ios' ? 'pubb.acc.lockWhyApple' : 'pubb.acc.lockWhyGoogle')}>
          <Icon name="lock" />
          {t('pubb.acc.locked')}
        </small>
      )}
      {problem && <span className="bad">{t.word(`pubb.acc.problem.${problem}`)}</span>}
      {link && <LinkButton onClick={() => onSetup(os)}>{t(link)}</LinkButton>}
      {extra && <div className="last">{extra}</div>}
    </div>
  );
}
