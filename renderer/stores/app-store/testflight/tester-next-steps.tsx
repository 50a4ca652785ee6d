import type { TestflightTester } from '../../../../shared/bridge/areas/release/app-store.ts';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { InstructionActs } from './instruction-acts.tsx';

interface NextStepsProps {
  projectId: string;
  testers: readonly TestflightTester[];
  busy: boolean;
  onRefresh(): void;
}

/** For those who haven't installed the app yet. */
export function TesterNextSteps({ projectId, testers, busy, onRefresh }: NextStepsProps) {
  const t = useT(publishMessages);
  const invited = testers.filter(({ state }) => state === 'invited').length;
  if (invited === 0 && !testers.some(({ state }) => state === 'waiting')) return null;
  return (
    <div className="tft-next stack">
      <b>{t('tft.next.title')}</b>
      <ol className="numbered">
        {invited > 0 && <li>{t('tft.next.invited', { n: invited })}</li>}
        {invited > 0 && <li>{t('tft.next.joined')}</li>}
        <li>{t('tft.next.install')}</li>
      </ol>
      <InstructionActs projectId={projectId} mailLabel={t('tft.next.mail')} disabled={busy}>
        <LinkButton disabled={busy} onClick={onRefresh}>
          {t('tft.next.refresh')}
        </LinkButton>
      </InstructionActs>
    </div>
  );
}
