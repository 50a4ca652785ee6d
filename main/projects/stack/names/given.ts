/** What a setting is or, where that can't be read, what decides it. */
export interface Given {
  value?: string;
  by?: string;
}

/** Of an expression that decides something. */
export const longestShown = 100;

/** The same with the file that says so, from the app's folder. */
export type Decided = Given & { file: string };

/** What a build tells a store of an app. */
export interface BuiltApp {
  /** The package's name, or the bundle ID. */
  id: Decided;
  version: Decided;
  buildNumber: Decided;
}

/** A setting with several values, such as one for each variant of the app, is decided when it is built. */
export function theOnly<G extends Given>(given: readonly G[]): G | Given {
  const ways = new Set(given.map(({ value, by }) => value ?? by));
  return ways.size > 1 ? { by: [...ways].slice(0, 3).join(' / ') } : (given[0] ?? {});
}

const forTrial =
  /(?:^|[.-])(?:tests?|dev|develop(?:ment)?|debug|local|demo|qa|staging|stage|stg|uat|preview)$/i;

/** Variants are called after their app, whose own name may end like that of one: `a.contest`, `a.dev`. */
function isForTrial(id: string, names: readonly string[]): boolean {
  const others = names.filter((name) => name && name !== id);
  const app = others.find((name) => id.startsWith(name));
  if (app) return forTrial.test(id.slice(app.length));
  return forTrial.test(id) && !others.some((name) => name.startsWith(`${id}.`));
}

/** Those that people get: what is called like a trial version counts only where there is no other. */
export function released<T>(all: readonly T[], nameOf: (one: T) => Given): readonly T[] {
  const names = all.map((one) => nameOf(one).value ?? '');
  const found = all.filter((_one, index) => !isForTrial(names[index] ?? '', names));
  return found.length > 0 ? found : all;
}

export const releasedName = <G extends Given>(given: readonly G[]): G | Given =>
  theOnly(released(given, (one) => one));

/** What people get of an app that is built in several ways: each thing that they don't share is decided by the build. */
export function releasedApp(ways: readonly BuiltApp[], file: string): BuiltApp {
  const named = ways.filter(({ id }) => id.value || id.by);
  const all = released(named.length > 0 ? named : ways, ({ id }) => id);
  const only = (field: keyof BuiltApp): Decided => ({ file, ...theOnly(all.map((way) => way[field])) });
  return { id: only('id'), version: only('version'), buildNumber: only('buildNumber') };
}
