import { parseObject } from '../../../common/formats/json-text.ts';
import { asObject, fieldOf, type JsonObject } from '../../../shared/as-object.ts';
import type { GuardViolation } from '../../../shared/records/publishing/publish-board.ts';
import type { ConfigSnapshot } from './config-snapshot.ts';
import { leavesOf } from './json-paths.ts';

/** What an app's configuration says that it can do. */
export function abilitiesOf({ expo }: JsonObject) {
  const [plugins, ios] = [fieldOf(expo, 'plugins'), fieldOf(expo, 'ios')];
  const entries: unknown[] = Array.isArray(plugins) ? plugins : [];
  return {
    plugins: entries,
    pluginNames: entries.map(pluginName).filter((name) => name !== undefined),
    appleSignIn: fieldOf(ios, 'usesAppleSignIn') === true,
    entitlements: asObject(fieldOf(ios, 'entitlements')) ?? {},
  };
}

export function pluginName(entry: unknown): string | undefined {
  const name: unknown = Array.isArray(entry) ? entry[0] : entry;
  return typeof name === 'string' ? name : undefined;
}

const keysOf = (value: unknown) => Object.keys(asObject(value) ?? {});
const lost = (kind: GuardViolation['kind'], before: string[], after: string[]): GuardViolation[] =>
  [...new Set(before)].filter((name) => !after.includes(name)).map((name) => ({ kind, name }));

function dependencyViolations(before: string | null, after: string | null): GuardViolation[] {
  const [a, b] = [parseObject(before), parseObject(after)];
  return a && b ? lost('dep', keysOf(a.dependencies), keysOf(b.dependencies)) : [];
}

function appViolations(before: string | null, after: string | null): GuardViolation[] {
  const [first, second] = [parseObject(before), parseObject(after)];
  if (!first || !second) return [];
  const [a, b] = [abilitiesOf(first), abilitiesOf(second)];
  const signIn = (on: boolean) => (on ? ['ios.usesAppleSignIn'] : []);
  return [
    ...lost('plugin', a.pluginNames, b.pluginNames),
    ...lost('appleSignIn', signIn(a.appleSignIn), signIn(b.appleSignIn)),
    ...lost('entitlement', keysOf(a.entitlements), keysOf(b.entitlements)),
  ];
}

export function easViolations(before: string | null, after: string | null): GuardViolation[] {
  const [first, second] = [parseObject(before), parseObject(after)];
  if (!first) return [];
  if (!second) return [{ kind: 'eas', name: 'eas.json' }];
  const [a, b] = [leavesOf(first), leavesOf(second)];
  return [...new Set([...a.keys(), ...b.keys()])].flatMap((name): GuardViolation[] => {
    const [from, to] = [a.get(name)?.text, b.get(name)?.text];
    if (from === to) return [];
    return [{ kind: 'eas', name, ...(from !== undefined && { from }), ...(to !== undefined && { to }) }];
  });
}

/** What was taken from the app between two snapshots, and every change of its build settings. */
export const configViolations = (a: ConfigSnapshot, b: ConfigSnapshot): GuardViolation[] => [
  ...dependencyViolations(a.pkg, b.pkg),
  ...appViolations(a.app, b.app),
  ...easViolations(a.eas, b.eas),
];

const alsoIn = (others: GuardViolation[]) => (violation: GuardViolation) =>
  others.some(({ kind, name }) => kind === violation.kind && name === violation.name);

/** Those that the turn caused and that nobody has put right since. */
export const standingViolations = (baseline: ConfigSnapshot, end: ConfigSnapshot, current: ConfigSnapshot) =>
  configViolations(baseline, current).filter(alsoIn(configViolations(baseline, end)));
