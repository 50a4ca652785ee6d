import './cards.css';
import type { SavedBrief } from '../../../../shared/records/product-brief.ts';
import { Button } from '../../../common/controls/button.tsx';
import { useT } from '../../../common/language/locale.ts';
import { Pill } from '../../../common/lists/marks.tsx';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';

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

/** What Tova has understood, to be agreed before anything is built. */
export function BriefCard({ brief, canAct, onConfirm, onEdit }: BriefCardProps) {
  const t = useT(workspaceMessages);
  return (
    <section className={`brief-card ${brief.status}`}>
      <header>
        <b>{t('brief.title')}</b>
        {brief.status === 'confirmed' && <Pill tone="success">{t('brief.confirmed')}</Pill>}
      </header>
      <dl>
        {briefRows(brief).map(([label, value]) => (
          <div key={label}>
            <dt>{t(label)}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
      {brief.status === 'draft' && (
        <footer>
          <Button look="primary" size="small" disabled={!canAct} onClick={onConfirm}>
            {t('brief.confirm')}
          </Button>
          <Button look="ghost" size="small" disabled={!canAct} onClick={onEdit}>
            {t('brief.edit')}
          </Button>
          <small>{t('brief.draftHint')}</small>
        </footer>
      )}
    </section>
  );
}
