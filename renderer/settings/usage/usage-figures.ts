import type { UsageByApp, UsageDetail, UsageTotals } from '../../../shared/bridge/areas/cloud.ts';
import type { MessageKey, Translate } from '../../../shared/messages/translate.ts';
import { endpointMode } from '../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { joinDate } from '../../ui/labels/dates.ts';

export const zeroUsage: UsageTotals = { input: 0, output: 0, cached: 0, tokens: 0, calls: 0 };

export const addUsage = (one: UsageTotals, other: UsageTotals): UsageTotals => ({
  input: one.input + other.input,
  output: one.output + other.output,
  cached: one.cached + other.cached,
  tokens: one.tokens + other.tokens,
  calls: one.calls + other.calls,
});

export const cachedShare = ({ cached, input }: UsageTotals): string =>
  `${input ? Math.round((cached / input) * 100) : 0}%`;

/** At least 1, so that it can be divided by. */
export const largestDay = (days: UsageDetail['by_day']): number =>
  Math.max(1, ...days.map(({ tokens }) => tokens));

/** In percent. By the square root, so that one busy day doesn't flatten all others. */
export const sparkHeight = (tokens: number, largest: number): number =>
  tokens ? Math.max(15, Math.round(Math.sqrt(tokens / largest) * 100)) : 6;

/** MM/DD under every day of a week, and under few of a month. */
export function dayLabel(date: string, today: string, days: number): string {
  const isNamed = days === 7 || date === today || Number(date.slice(8)) % 5 === 0;
  return isNamed ? joinDate(...date.slice(5).split('-')) : '';
}

/** `share` is in percent of the period. */
export type ProductUsage = UsageByApp & { share: number };

/** One row per product, the most used first: the cloud may have counted one project under several keys. */
export function usageByProduct({ by_app, total }: Pick<UsageDetail, 'by_app' | 'total'>): ProductUsage[] {
  const merged = new Map<string, UsageByApp>();
  for (const row of by_app) {
    const key = row.local_project_id ? `l:${row.local_project_id}` : row.key;
    const first = merged.get(key);
    merged.set(key, first ? { ...first, ...addUsage(first, row) } : row);
  }
  return [...merged.values()]
    .sort((one, other) => other.tokens - one.tokens)
    .map((row) => ({
      ...row,
      share: total.tokens ? Math.round((row.tokens / total.tokens) * 1000) / 10 : 0,
    }));
}

const usageModeKeys = { web: 'usage.kindWeb', app: 'usage.kindApp', game: 'usage.kindGame' } as const;

export type UsedBy = Pick<UsageByApp, 'key'> &
  Partial<Pick<UsageByApp, 'name' | 'local_project_id' | 'mode'>>;

/** A product that is on this computer goes by the name it has now. */
export function productLabel(
  row: UsedBy,
  projects: readonly ProjectRecord[],
  t: Translate<MessageKey<typeof workspaceMessages>>,
): string {
  if (!row.key) return t('usage.noApp');
  const project = projects.find(({ id }) => id === row.local_project_id);
  const name = project?.name || row.name;
  if (!name) return t('usage.unknownApp');
  const mode = project ? endpointMode(project) : row.mode;
  const kind = mode && usageModeKeys[mode];
  return kind ? `${name} · ${t(kind)}` : name;
}
