import type { UsageDetail, UsageKind } from '../../../shared/bridge/areas/cloud.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { classes } from '../../ui/controls/classes.ts';
import { Fold } from '../../ui/controls/fold.tsx';
import { dateTimeLabel } from '../../ui/labels/dates.ts';
import { formatCompactNumber as compact } from '../../ui/labels/numbers.ts';
import { useT } from '../../ui/language/locale.ts';
import { Ledger, LedgerRow, Table } from '../../ui/lists/ledger.tsx';
import { cachedShare, dayLabel, largestDay, type ProductUsage, type UsedBy } from './usage-figures.ts';

type LabelOf = (row: UsedBy) => string;

export function UsageByDay({ detail: { by_day: days, today } }: { detail: UsageDetail }) {
  const t = useT(workspaceMessages);
  const largest = largestDay(days);
  return (
    <section>
      <header>
        <h4>{t('usage.byDay')}</h4>
        <ul className="legend">
          <li className="cached">{t('usage.legendCached')}</li>
          <li className="fresh">{t('usage.legendIn')}</li>
          <li className="output">{t('usage.legendOut')}</li>
        </ul>
      </header>
      <ol className="days">
        {days.map(({ date, tokens, calls, input, output, cached }) => {
          const told = t('usage.dayTitle', { date, n: compact(tokens), calls });
          return (
            <li key={date} className={classes(date === today && 'today')} title={told} aria-label={told}>
              <div style={{ height: `${(tokens / largest) * 100}%` }}>
                <i className="output" style={{ flexGrow: output }} />
                <i className="fresh" style={{ flexGrow: Math.max(0, input - cached) }} />
                <i className="cached" style={{ flexGrow: cached }} />
              </div>
              <small>{dayLabel(date, today, days.length)}</small>
            </li>
          );
        })}
      </ol>
    </section>
  );
}

export function UsageByProduct({ products, labelOf }: { products: ProductUsage[]; labelOf: LabelOf }) {
  const t = useT(workspaceMessages);
  return (
    <section>
      <h4>{t('usage.byApp')}</h4>
      <ul className="by-product">
        {products.map((row) => {
          const calls = t('usage.calls', { n: row.calls });
          return (
            <li
              key={row.local_project_id ?? row.key}
              title={`${compact(row.input)} / ${compact(row.output)} · ${calls}`}
            >
              <span className="cut">{labelOf(row)}</span>
              <small>
                {calls} · {row.share}%
              </small>
              <i style={{ width: `${Math.max(1, row.share)}%` }} />
            </li>
          );
        })}
      </ul>
    </section>
  );
}

const kinds: readonly UsageKind[] = ['build', 'inspire', 'web_search', 'web_fetch', 'db_bytes', 'bandwidth'];

export function OtherUsage({ counts }: Pick<UsageDetail, 'counts'>) {
  const t = useT(workspaceMessages);
  const used = Object.entries(counts).filter(([, count]) => count > 0);
  if (used.length === 0) return null;
  return (
    <section>
      <h4>{t('usage.other')}</h4>
      <Ledger>
        {used.map(([name, count]) => {
          const kind = kinds.find((known) => known === name);
          const isBytes = kind === 'db_bytes' || kind === 'bandwidth';
          return (
            <LedgerRow key={name} end={isBytes ? compact(count) : count}>
              {kind ? t(`usage.kind.${kind}`) : name}
            </LedgerRow>
          );
        })}
      </Ledger>
    </section>
  );
}

const columns = ['Time', 'App', 'In', 'Cached', 'Out', 'Ms'] as const;

export function UsageTechDetails({ detail, labelOf }: { detail: UsageDetail; labelOf: LabelOf }) {
  const t = useT(workspaceMessages);
  const { total, recent } = detail;
  return (
    <Fold summary={t('usage.tech')}>
      <p>
        {t('usage.techSum', {
          n: compact(total.tokens),
          input: compact(total.input),
          output: compact(total.output),
          cache: total.input ? cachedShare(total) : '—',
        })}
      </p>
      <section>
        <h4>
          {t('usage.recent')} <small>· {t('usage.recentHint', { n: recent.length })}</small>
        </h4>
        <Table>
          <thead>
            <tr>
              {columns.map((column) => (
                <th key={column}>{t(`usage.col${column}`)}</th>
              ))}
            </tr>
          </thead>
          <tbody>
            {recent.map((call, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: calls have no id, and two can share their time
              <tr key={place}>
                <td>{dateTimeLabel(call.at)}</td>
                <td className="most">{labelOf({ ...call, name: call.app_name })}</td>
                <td>{compact(call.input)}</td>
                <td>{compact(call.cached)}</td>
                <td>{compact(call.output)}</td>
                <td>{typeof call.ms === 'number' ? `${(call.ms / 1000).toFixed(1)}s` : '—'}</td>
              </tr>
            ))}
          </tbody>
        </Table>
      </section>
    </Fold>
  );
}
