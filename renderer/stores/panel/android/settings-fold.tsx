import { keyIn } from '../../../../shared/messages/translate.ts';
import type { CloudSubmission } from '../../../../shared/records/publishing/cloud-app.ts';
import { isSubmitting } from '../../../../shared/release/submissions.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { submitStatusKeys, trackKeys } from '../../../release/progress/status-keys.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { releaseErrorKind } from '../../../ui/errors/release-errors.ts';
import { Icon } from '../../../ui/icons/icon.tsx';
import { dateTimeLabel, shortDate } from '../../../ui/labels/dates.ts';
import { useT } from '../../../ui/language/locale.ts';
import { LineFold } from '../../../ui/lists/line-fold.tsx';
import { Says } from '../../../ui/signs/sign.tsx';
import type { StorePanel } from '../state/use-store-panel.ts';
import { PackageStrip } from './package-strip.tsx';

interface FoldProps {
  panel: StorePanel;
  onAccount(): void;
}

function accountKey({ ownGoogle, googleReady }: StorePanel) {
  if (ownGoogle) return 'store.ownSummary';
  return googleReady ? 'store.sharedSummary' : 'store.chooseAccount';
}

/** Account, store package and submissions, summed up in one line. */
export function SettingsFold({ panel, onAccount }: FoldProps) {
  const t = useT(releaseMessages);
  const { isEditor, storePackage, submission } = panel;
  const owner = panel.access?.owner;
  const version = storePackage?.version_name ?? t('store.versionUnknown');
  const summary = [
    isEditor && t(owner ? 'store.viewOnlyShortNamed' : 'store.viewOnlyShort', { owner }),
    panel.credentials && t(accountKey(panel)),
    (panel.ownGoogle ?? panel.hostedGoogle)?.label,
    storePackage
      ? t('store.foldPkg', { version, date: shortDate(storePackage.created_at) })
      : t('packages.storeNone'),
    submission && `${t('store.versionRecord')} · ${t.word(keyIn(submitStatusKeys, submission.status))}`,
  ];
  return (
    <LineFold
      className="store-strip store-settings-fold"
      open={!storePackage}
      label={t('store.settingsFold')}
      sum={summary.filter(Boolean).join(' · ')}
      title={isEditor ? t(owner ? 'store.viewOnlyNamed' : 'store.viewOnly', { owner }) : undefined}
    >
      <div className="inside">
        {panel.credentials && <AccountLine panel={panel} onAccount={onAccount} />}
        <PackageStrip panel={panel} />
        {submission && <VersionRecord last={submission} all={panel.submissions} />}
      </div>
    </LineFold>
  );
}

/** The label is the cloud's own word for the account, and tells which store is really behind it. */
export function AccountLine({ panel, onAccount }: FoldProps) {
  const t = useT(releaseMessages);
  return (
    <div className="line">
      <Icon name="store" />
      <b>{t(accountKey(panel))}</b>
      <span className="muted">{(panel.ownGoogle ?? panel.hostedGoogle)?.label}</span>
      <LinkButton className="last" onClick={onAccount}>
        {t('store.accountManage')}
      </LinkButton>
    </div>
  );
}

function VersionRecord({ last, all }: { last: CloudSubmission; all: readonly CloudSubmission[] }) {
  const t = useT(releaseMessages);
  const statusOf = ({ status }: CloudSubmission) => t.word(keyIn(submitStatusKeys, status));
  const whereAndWhen = ({ track, created_at }: CloudSubmission) =>
    `${t.word(keyIn(trackKeys, track))} · ${dateTimeLabel(created_at)}`;
  const failed = last.status === 'failed';
  const ended = failed ? 'failed' : last.status === 'done' ? 'passed' : 'empty';
  const wasDraft = failed && releaseErrorKind(last.error ?? '') === 'appDraft';
  return (
    <LineFold
      className="store-version"
      open={failed || isSubmitting(last)}
      label={t('store.versionRecord')}
      sum={statusOf(last)}
    >
      <div className="inside stack">
        <Says
          sign={isSubmitting(last) ? 'working' : ended}
          title={`${statusOf(last)} · ${whereAndWhen(last)}`}
          note={
            last.status === 'done' ? t('release.submissionAccepted') : wasDraft && t('submit.errAppDraftNote')
          }
        />
        {all
          .filter((one) => one !== last)
          .slice(0, 5)
          .map((one) => (
            <small key={one.id} className="faint">
              {statusOf(one)} · {whereAndWhen(one)}
            </small>
          ))}
      </div>
    </LineFold>
  );
}
