import { type ReactNode, useState } from 'react';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { useWizard } from '../wizard-context.ts';

/** Mails the link to everybody on the stored list. `children` stand on its row. */
export function TesterInviteButton({ children }: { children: ReactNode }) {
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
