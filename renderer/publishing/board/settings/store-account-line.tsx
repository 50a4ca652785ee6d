import './settings.css';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { useBoard } from '../board-context.ts';
import { isFocusLayout } from '../board-layout.ts';
import { accountLine } from './account-line.ts';
import { VersionCell } from './version-cell.tsx';

/** The account that the chosen system is published with, and its version where no row shows that. */
export function StoreAccountLine() {
  const t = useT(publishMessages);
  const { loggedIn, board, extras, os, setAccountSetup } = useBoard();
  const { state, hasAccount, hosted, label, team, locked, problem, needsSetup } = accountLine(
    os,
    extras,
    board.builds.length > 0,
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
      {link && <LinkButton onClick={() => setAccountSetup(os)}>{t(link)}</LinkButton>}
      {isFocusLayout(board) && (
        <div className="last">
          <VersionCell os={os} />
        </div>
      )}
    </div>
  );
}
