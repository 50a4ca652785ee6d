import './settings.css';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { isSiblingSource } from '../../../../shared/products/sibling-product.ts';
import { velmora } from '../../../ui/bridge.ts';
import { useLoaded } from '../../../ui/hooks/use-loaded.ts';
import { dateTimeLabel } from '../../../ui/labels/dates.ts';
import { useT } from '../../../ui/language/locale.ts';
import { LineFold } from '../../../ui/lists/line-fold.tsx';
import { Pill } from '../../../ui/lists/marks.tsx';
import { Sign } from '../../../ui/signs/sign.tsx';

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
