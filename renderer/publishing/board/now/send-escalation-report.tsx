import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { currentT } from '../../../ui/language/locale.ts';
import { confirm } from '../../../ui/modal/confirm.tsx';

/** Shows the report and asks; one that can't be sent is copied. Answers what became of it. */
export async function sendEscalationReport(projectId: string, report: string): Promise<string | undefined> {
  const t = currentT(publishMessages);
  const body = <pre className="focus-report">{report}</pre>;
  if (!(await confirm({ title: t('focus.h.reportConfirm'), body, ok: t('focus.h.sendReport'), wide: true })))
    return undefined;
  try {
    await velmora.feedbackSend({ message: report, projectId, includeContext: false });
    return t('focus.h.reportSent');
  } catch {
    await navigator.clipboard.writeText(report);
    return t('focus.h.reportCopied');
  }
}
