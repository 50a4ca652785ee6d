/*
 * Keeps a rolling log of model calls and of counted tool uses, and answers the usage routes from
 * it. Writers append through `UsageBook`, which drops old entries as it adds new ones; the routes
 * read one user's entries and add them up with `totalsOf` at each request. The detail route relies
 * on the order in which calls were added, so the log must stay oldest first.
 */
import type { UsageKind, UsageTotals } from '../../../shared/bridge/areas/cloud.ts';
import type { Accounts } from '../accounts/accounts.ts';
import type { Apps } from '../apps.ts';
import type { CloudGround } from '../ground.ts';
import type { Routes } from '../http/router.ts';
import type { Shape } from '../http/shape.ts';
import type { Kept } from '../kept.ts';

const day = 24 * 60 * 60_000;

/** One answered model call. */
export interface ModelUse {
  at: number;
  user: string;
  /** The client's own project id. */
  project?: string;
  app?: string;
  name?: string;
  model: string;
  input: number;
  output: number;
  cached: number;
  ms: number;
}

const shape: Shape = {
  calls: [
    { at: 'number', user: 'string', model: 'string', input: 'number', output: 'number', cached: 'number' },
  ],
  counts: [{ at: 'number', user: 'string', kind: 'string' }],
};

/** What each person used during the last month. */
export class UsageBook {
  readonly #kept: Kept<{ calls: ModelUse[]; counts: { at: number; user: string; kind: UsageKind }[] }>;
  readonly #now: () => number;

  constructor(cloud: Pick<CloudGround, 'keep' | 'now'>) {
    this.#kept = cloud.keep('usage', { calls: [], counts: [] }, shape);
    this.#now = cloud.now;
  }

  addCall(use: ModelUse) {
    this.#kept.change((kept) => {
      // Pruning happens only here and in `count`, measured from the new entry's own time, so a
      // list that gets no entries keeps its old ones.
      kept.calls = withNewest(kept.calls, use);
    });
  }

  count(kind: UsageKind, user: string) {
    this.#kept.change((kept) => {
      kept.counts = withNewest(kept.counts, { at: this.#now(), user, kind });
    });
  }

  /**
   * `since` is inclusive, and the calls keep their stored order, the latest added last.
   */
  callsOf(user: string, since: number): ModelUse[] {
    return this.#kept.value.calls.filter((one) => one.user === user && one.at >= since);
  }

  /** What the calls of the last 30 days add up to. */
  monthOf(user: string): UsageTotals {
    // The window is 30 days while entries are kept for 31, so pruning can't cut into it.
    return totalsOf(this.callsOf(user, this.#now() - 30 * day));
  }

  countsOf(user: string, since: number): Partial<Record<UsageKind, number>> {
    const counts: Partial<Record<UsageKind, number>> = {};
    for (const one of this.#kept.value.counts) {
      // A kind that wasn't used is absent from the result, not zero.
      if (one.user === user && one.at >= since) counts[one.kind] = (counts[one.kind] ?? 0) + 1;
    }
    return counts;
  }
}

/** The list with one more; what is older than a month is never asked for. */
const withNewest = <T extends { at: number }>(list: T[], newest: T): T[] => [
  ...list.filter(({ at }) => at > newest.at - 31 * day),
  newest,
];

export function usage(cloud: CloudGround & { accounts: Accounts; apps: Apps; usage: UsageBook }): Routes {
  return {
    'GET /api/usage': cloud.accounts.signedIn((_call, user) => {
      const { input, output, cached, tokens } = cloud.usage.monthOf(user.id);
      return { llm: { input, output, cached }, by_kind: { llm_tokens: tokens } };
    }),
    'GET /api/usage/detail': cloud.accounts.signedIn(({ query }, user) => {
      // Anything but 7, 14 or 30, a missing value too, means 7.
      const days = [7, 14, 30].find((one) => one === Number(query.get('days'))) ?? 7;
      // Minutes to subtract from UTC to get local time, so a zone seven hours ahead sends -420.
      const zoneMs = (Number(query.get('tz')) || 0) * 60_000;
      const dayOf = (at: number) => new Date(at - zoneMs).toISOString().slice(0, 10);
      const today = dayOf(cloud.now());
      // Local midnight of the first day, as a real instant. `today` parses as UTC midnight, so the
      // offset is added back: with -420 it lies at 17:00 UTC the day before. For 7 days it goes
      // back six more, as today is the seventh.
      const since = Date.parse(today) + zoneMs - (days - 1) * day;
      const calls = cloud.usage.callsOf(user.id, since);
      // Calls with neither project nor app share the empty key and form one group.
      const keyOf = (use: ModelUse) => use.project ?? use.app ?? '';
      return {
        today,
        total: totalsOf(calls),
        todayTok: totalsOf(calls.filter((use) => dayOf(use.at) === today)),
        by_day: Array.from({ length: days }, (_, index) => {
          // Every day of the range gets a row, with zeros where nothing was called.
          const date = dayOf(since + index * day);
          return { date, ...totalsOf(calls.filter((use) => dayOf(use.at) === date)) };
        }),
        by_app: [...Map.groupBy(calls, keyOf)]
          .map(([key, uses]) => ({
            key,
            name: uses.findLast((use) => use.name)?.name ?? '',
            local_project_id: uses.at(-1)?.project,
            mode: cloud.apps.ofProject(user, key)?.mode,
            ...totalsOf(uses),
          }))
          .sort((one, other) => other.tokens - one.tokens),
        counts: cloud.usage.countsOf(user.id, since),
        recent: calls
          .slice(-50)
          .reverse()
          .map((use) => ({
            at: new Date(use.at).toISOString(),
            key: keyOf(use),
            app_name: use.name,
            local_project_id: use.project,
            input: use.input,
            cached: use.cached,
            output: use.output,
            ms: use.ms,
          })),
      };
    }),
  };
}

/**
 * Cached tokens are told apart but not added: input 100, output 20 and cached 80 make 120 tokens.
 */
function totalsOf(calls: ModelUse[]): UsageTotals {
  const sum = (pick: (use: ModelUse) => number) => calls.reduce((total, use) => total + pick(use), 0);
  const input = sum((use) => use.input);
  const output = sum((use) => use.output);
  return { input, output, cached: sum((use) => use.cached), tokens: input + output, calls: calls.length };
}
