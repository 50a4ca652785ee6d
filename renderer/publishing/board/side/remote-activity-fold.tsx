import './side.css';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { isSiblingSource } from '../../../../shared/products/sibling-product.ts';
import { velmora } from '../../../common/bridge.ts';
import { useLoaded } from '../../../common/hooks/use-loaded.ts';
import { dateTimeLabel } from '../../../common/labels/dates.ts';
import { useT } from '../../../common/language/locale.ts';
import { Pill } from '../../../common/lists/marks.tsx';
import { LineFold } from '../../pieces/line-fold.tsx';
import { Sign } from '../../pieces/sign.tsx';

const activityMarks = { ok: 'passed', failed: 'failed', running: 'working' } as const;

/** What was done to the product from elsewhere. A new `tick` reads it again. */
export function RemoteActivityFold({ projectId, tick }: { projectId: string; tick: unknown }) {
  const t = useT(publishMessages);
  const { value: entries } = useLoaded(projectId, () => velmora.remoteActivity(projectId), tick);
  if (!entries?.length) return null;
  return (
    <LineFold
      className="pubb-activity"
      label={t('pubb.activity')}
      sum={t('pubb.activityCount', { n: entries.length })}
    >
      <ul className="inside">
        {entries.map(({ id, at, source, title, detail, state, error }) => (
          <li key={id}>
            <Sign is={activityMarks[state]} />
            <div>
              <b>{title}</b> {isSiblingSource(source) && <Pill>{t('pubb.activityFrom')}</Pill>}
              {detail && ` · ${detail}`}
              {state === 'failed' && error && <p className="bad">{error}</p>}
            </div>
            <time dateTime={at}>{dateTimeLabel(at)}</time>
          </li>
        ))}
      </ul>
    </LineFold>
  );
}
