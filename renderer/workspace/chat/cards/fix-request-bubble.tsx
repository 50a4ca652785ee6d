import './cards.css';
import { turnMessages } from '../../../messages/turn/turn-messages.ts';
import { Fold } from '../../../ui/controls/fold.tsx';
import { Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Pill } from '../../../ui/lists/marks.tsx';
import type { DetectedFix } from './detected-fix.ts';

export function FixRequestLabel({ kind, title = '' }: DetectedFix) {
  const t = useT(turnMessages);
  return (
    <>
      <Icon name="wrench" />
      <span>{t(`fixreq.${kind}`, { title })}</span>
    </>
  );
}

/** Says in a line what a long prepared request asks for. */
export function FixRequestBubble({ text, request }: { text: string; request: DetectedFix }) {
  const t = useT(turnMessages);
  return (
    <div className="fix-request">
      <header>
        <FixRequestLabel {...request} />
        {request.count > 0 && <Pill>{t('fixreq.count', { count: request.count })}</Pill>}
      </header>
      <Fold summary={t('fixreq.details')}>
        <pre className="output">{text}</pre>
      </Fold>
    </div>
  );
}
