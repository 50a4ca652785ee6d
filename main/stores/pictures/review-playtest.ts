import type { PlaytestProblem, PlaytestResult } from '../../../shared/bridge/areas/release/play-store.ts';
import { runClickSmoke, smokeHooks } from '../../preview/pages/click-smoke.ts';
import { clipText } from '../../preview/pages/clip-text.ts';
import { realClock } from '../../preview/pages/clock.ts';
import { judgePageLook, type PageLook } from '../../preview/pages/page-look.ts';
import { isCrashError } from '../../preview/pages/watching/console-lines.ts';
import { collectProblems } from '../../preview/pages/watching/page-problems.ts';
import { linkedPaths, shortHeading } from './in-page.ts';
import { type PreviewPages, RouteList, type Visit, visitPreview } from './visit.ts';

interface PageCheck {
  path: string;
  title?: string;
  /** While it loaded. */
  errors: string[];
  api: string[];
  look: PageLook;
  links: string[];
  clicked: number;
  clickErrors: string[];
}

const maxPages = 10;
const budgetMs = 150_000;

/** Tries a running preview as a store's reviewer would. */
export function runReviewPlaytest(
  windows: PreviewPages,
  url: string,
  routes: readonly string[],
): Promise<PlaytestResult> {
  return visitPreview(
    { windows, clock: realClock },
    url,
    { name: 'review-playtest', width: 390, height: 844 },
    async (visit) => {
      const { origin } = new URL(url);
      const { consoleErrors } = collectProblems(visit.page, origin);
      const list = new RouteList(routes, 2 * maxPages);
      const deadline = realClock.now() + budgetMs;
      const checks: PageCheck[] = [];
      for (const route of list) {
        if (checks.length >= maxPages || realClock.now() >= deadline) break;
        try {
          const check = await checkReviewPage(visit, origin, route, consoleErrors);
          checks.push(check);
          list.add(check.links);
        } catch (error) {
          console.warn(`[review-playtest] ${route}:`, error);
        }
      }
      // Having seen nothing is no pass.
      if (checks.length === 0)
        return { status: 'skipped', reason: 'noPreview', pages: 0, clicked: 0, problems: [] };
      const problems = collectReviewProblems(checks);
      const clicked = checks.reduce((sum, check) => sum + check.clicked, 0);
      return { status: problems.length > 0 ? 'problems' : 'ok', pages: checks.length, clicked, problems };
    },
  );
}

async function checkReviewPage(
  visit: Visit,
  origin: string,
  path: string,
  logged: string[],
): Promise<PageCheck> {
  const { page, clock, run } = visit;
  logged.length = 0;
  await visit.load(path);
  const look = await judgePageLook(page, clock);
  const [errors, api] = [logged.splice(0), [...visit.serverErrors]];
  const [links, title] = [await run(linkedPaths, 30, false), await run(shortHeading)];
  const hooks = smokeHooks(visit.traffic, logged);
  const isSound = !look && errors.length === 0;
  const clicked = isSound ? await runClickSmoke(page, origin + path, { max: 8, skip: [] }, hooks, clock) : [];
  return { path, title, errors, api, look, links, clicked: clicked.length, clickErrors: [...logged] };
}

/** Each only where it first shows. */
function collectReviewProblems(checks: readonly PageCheck[]): PlaytestProblem[] {
  const all = checks.flatMap((check) =>
    [loadProblem(check), clickProblem(check)].flatMap((problem) =>
      problem ? [{ path: check.path, title: check.title, ...problem }] : [],
    ),
  );
  return all.filter(
    ({ kind, detail }, place) => all.findIndex((one) => one.kind === kind && one.detail === detail) === place,
  );
}

type Finding = Pick<PlaytestProblem, 'kind' | 'detail' | 'button'>;

function loadProblem({ errors, look, api }: PageCheck): Finding | undefined {
  const crash = errors.find(isCrashError);
  if (crash) return { kind: 'crash', detail: clipText(crash) };
  if (!look && api.length === 0) return undefined;
  return { kind: look || 'api', detail: clipText([...new Set(api)].slice(0, 3).join('、')) };
}

function clickProblem({ clickErrors }: PageCheck): Finding | undefined {
  const crash = clickErrors.find(isCrashError);
  if (!crash) return undefined;
  const [, button, detail = crash] = /^\[点击「(.*?)」后\](.*)$/s.exec(crash) ?? [];
  return { kind: 'click', detail: clipText(detail), button };
}
