import { type ReactNode, useState } from 'react';
import { localeNames, locales } from '../../../../shared/messages/languages.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { Segments } from '../../../ui/controls/choices.tsx';
import { QrCode } from '../../../ui/icons/qr-code.tsx';
import { translate, useT, windowLocale } from '../../../ui/language/locale.ts';
import { OutsideLink } from '../../../ui/links/outside-links.tsx';
import { ReleaseMore } from '../pieces/release-more.tsx';
import { ShareBlock } from '../pieces/share-block.tsx';
import { isUnderWay } from '../rules/release-tasks.ts';
import { useWizard } from '../wizard-context.ts';

function NotifyPool({ n }: { n: number }) {
  const t = useT(releaseMessages);
  const { project, isBusy, whileSaving, set } = useWizard();
  const notify = () =>
    whileSaving(async () => {
      const { sent } = await velmora.testerPool({ action: 'notify', projectId: project.id });
      set({ notice: t('release.kitNotified', { n: sent ?? 0 }) });
    });
  return (
    <div className="acts">
      <Button size="small" disabled={isBusy} onClick={notify}>
        {t('release.kitNotifyPool', { n })}
      </Button>
      <small>{t('release.kitPoolHint')}</small>
    </div>
  );
}

/** All it takes to bring testers in: the invitation in their language, its code to scan, and ways to send it. */
export function TestKit({ joinUrl }: { joinUrl: string }) {
  const t = useT(releaseMessages);
  const {
    project,
    workflow,
    draft,
    emails,
    requiredTesters: need,
    testerShortage,
    isBusy,
    readOnly,
    copy,
    reopenTesters,
  } = useWizard();
  const [kitLanguage, setKitLanguage] = useState(windowLocale);
  const text = translate(releaseMessages, kitLanguage, 'release.kitText', {
    name: draft.listing.title || project.name,
    url: joinUrl,
  });
  const joined = workflow.requirements?.optedInTesters;
  const pool = new Set(workflow.testerPool?.inList.map((email) => email.toLowerCase()));
  const fromPool = emails.filter((email) => pool.has(email)).length;
  const copyButton = (
    <Button disabled={isBusy} onClick={() => copy(text)}>
      {t('release.kitCopy')}
    </Button>
  );
  return (
    <aside className="part release-kit" aria-label={t('release.kitTitle')}>
      <h3>{t('release.kitTitle')}</h3>
      <div>
        <p>
          {typeof joined === 'number'
            ? t('release.joinedCount', { n: joined, need })
            : t('release.testersCount', { n: emails.length, need })}
          {' · '}
          {t('release.testersFromPool', { n: fromPool })}{' '}
          {testerShortage > 0 && !readOnly && (
            <LinkButton disabled={isBusy || isUnderWay(workflow.testers)} onClick={reopenTesters}>
              {t('release.kitShort', { n: testerShortage })}
            </LinkButton>
          )}
        </p>
        <p className="remark">{t('release.kitHint')}</p>
      </div>
      <div className="release-invitation">
        <p className="letter release-kit-text" lang={kitLanguage}>
          {text}
        </p>
        <figure>
          <QrCode text={joinUrl} alt="QR" size={120} />
          <figcaption className="remark">{t('release.kitQr')}</figcaption>
        </figure>
      </div>
      {readOnly ? (
        <div className="acts">{copyButton}</div>
      ) : (
        <TesterInviteButton>{copyButton}</TesterInviteButton>
      )}
      <ReleaseMore>
        <div className="acts">
          <Segments
            label={t('release.kitLang')}
            choices={locales.map((value) => ({ value, label: localeNames[value] }))}
            value={kitLanguage}
            onChange={setKitLanguage}
          />
        </div>
        <ShareBlock text={text} url={joinUrl} bare disabled={isBusy} />
        {fromPool > 0 && workflow.testerPool.joined && !readOnly && <NotifyPool n={fromPool} />}
        <OutsideLink className="release-long-link" href={joinUrl}>
          {joinUrl}
        </OutsideLink>
      </ReleaseMore>
    </aside>
  );
}

/** Mails the link to everybody on the stored list. `children` stand on its row. */
function TesterInviteButton({ children }: { children: ReactNode }) {
  const t = useT(releaseMessages);
  const { project, workflow, isBusy, dirty, testerShortage, productionGateMet, attempt } = useWizard();
  const [sending, setSending] = useState(false);
  const [result, setResult] = useState<{ sent: number; failed: string[] }>();
  const n = workflow.draft.testers.length;
  const done = Boolean(result?.sent && !result.failed.length);

  async function send() {
    setSending(true);
    setResult(undefined);
    await attempt(async () => {
      const { sent, failed } = await velmora.testerPool({ action: 'invite', projectId: project.id });
      setResult({ sent: sent ?? 0, failed: failed ?? [] });
    });
    setSending(false);
  }

  const label = sending ? 'Sending' : done ? 'Done' : result ? 'Retry' : 'Send';
  // the progress beside it has the filled button while testers are short or the application is due
  const look = testerShortage || productionGateMet || done ? 'plain' : 'primary';
  return (
    <>
      <div className="acts">
        <Button look={look} busy={sending} disabled={isBusy || dirty || !n || done} onClick={send}>
          {t(`release.invite${label}`, { n })}
        </Button>
        {children}
      </div>
      {result && (
        <p className={result.failed.length ? 'wanted' : 'muted'} role="status">
          {result.failed.length
            ? t('release.invitePartial', { sent: result.sent, failed: result.failed.join(', ') })
            : t('release.inviteSent', { n: result.sent })}
        </p>
      )}
    </>
  );
}
