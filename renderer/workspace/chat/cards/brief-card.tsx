import './cards.css';
import type { SavedBrief } from '../../../../shared/records/product-brief.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { Fold } from '../../../ui/controls/fold.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Pill } from '../../../ui/lists/marks.tsx';

const briefRows = ({ game, ...brief }: SavedBrief) =>
  (
    [
      ['brief.audience', brief.audience],
      ['brief.job', brief.job],
      ['brief.flow', brief.flow],
      ['brief.gameGenre', game?.genre],
      ['brief.gameControls', game?.controls],
      ['brief.gameSession', game?.session],
      ['brief.gameReferences', game?.references.join(' · ')],
      ['brief.gameTheme', game?.theme],
      ['brief.mustHave', brief.mustHave.join(' · ')],
      ['brief.monetization', brief.monetization],
      ['brief.login', brief.login],
      ['brief.notes', brief.notes],
    ] as const
  ).filter(([, value]) => value);

interface BriefCardProps {
  brief: SavedBrief;
  canAct: boolean;
  onConfirm: () => void;
  onEdit: () => void;
}

/** What Tova has understood, to be agreed before anything is built. Once agreed it is folded: the reply is the news. */
export function BriefCard({ brief, canAct, onConfirm, onEdit }: BriefCardProps) {
  const t = useT(workspaceMessages);
  const title = <b>{t('brief.title')}</b>;
  const rows = (
    <dl>
      {briefRows(brief).map(([label, value]) => (
        <div key={label}>
          <dt>{t(label)}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  );
  if (brief.status === 'confirmed') {
    const summary = (
      <>
        {title} <Pill tone="success">{t('brief.confirmed')}</Pill>
      </>
    );
    return (
      <section className="brief-card confirmed">
        <Fold summary={summary}>{rows}</Fold>
      </section>
    );
  }
  return (
    <section className={`brief-card ${brief.status}`}>
      <header>{title}</header>
      {rows}
      <footer>
        <Button look="primary" size="small" disabled={!canAct} onClick={onConfirm}>
          {t('brief.confirm')}
        </Button>
        <Button look="ghost" size="small" disabled={!canAct} onClick={onEdit}>
          {t('brief.edit')}
        </Button>
        {canAct && <small>{t('brief.draftHint')}</small>}
      </footer>
    </section>
  );
}
