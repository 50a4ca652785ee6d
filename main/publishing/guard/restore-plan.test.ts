import { expect, test } from 'vitest';
import type { ConfigSnapshot } from './config-snapshot.ts';
import { configViolations, standingViolations } from './config-violations.ts';
import { restorePlan } from './restore-plan.ts';

const only = (file: keyof ConfigSnapshot, content: unknown): ConfigSnapshot => ({
  pkg: null,
  app: null,
  eas: null,
  [file]: content === null ? null : JSON.stringify(content),
});
const signIn = { usesAppleSignIn: true, entitlements: { 'com.apple.health': true } };

test.each<[string, keyof ConfigSnapshot, unknown, unknown, unknown, string[], unknown]>([
  [
    'a dependency was moved among the tools',
    'pkg',
    { dependencies: { a: '1', b: '2' } },
    { dependencies: { b: '2' }, devDependencies: { a: '1' } },
    { dependencies: { b: '3' }, devDependencies: { a: '1', c: '1' } },
    ['dep a'],
    { dependencies: { a: '1', b: '3' }, devDependencies: { c: '1' } },
  ],
  [
    'the person has removed another dependency since',
    'pkg',
    { dependencies: { a: '1', b: '2' } },
    { dependencies: { b: '2' } },
    {},
    ['dep a'],
    { dependencies: { a: '1' } },
  ],
  [
    'a plugin, the sign-in and an entitlement are gone',
    'app',
    { expo: { plugins: [['camera', { audio: false }], 'router'], ios: signIn } },
    { expo: { plugins: ['router'] } },
    { expo: { plugins: ['router', 'maps'] } },
    ['plugin camera', 'appleSignIn ios.usesAppleSignIn', 'entitlement com.apple.health'],
    { expo: { plugins: ['router', 'maps', ['camera', { audio: false }]], ios: signIn } },
  ],
  [
    'the build settings were changed, and edited again since',
    'eas',
    { env: { 'a.b': '1', list: [1] } },
    { env: { 'a.b': '0', list: { x: 1 }, added: true } },
    { env: { 'a.b': '0', list: { x: 1 }, added: true }, own: 1 },
    ['eas env.a.b', 'eas env.list', 'eas env.list.x', 'eas env.added'],
    { env: { 'a.b': '1', list: [1] }, own: 1 },
  ],
  ['the build settings were deleted', 'eas', { a: 1 }, null, null, ['eas eas.json'], { a: 1 }],
  [
    'only something was added',
    'app',
    { expo: {} },
    { expo: { plugins: ['a'] } },
    { expo: {} },
    [],
    { expo: {} },
  ],
])('%s', (_name, file, before, afterTurn, now, violations, restored) => {
  const [baseline, end] = [only(file, before), only(file, afterTurn)];
  expect(configViolations(baseline, end).map(({ kind, name }) => `${kind} ${name}`)).toEqual(violations);
  const plan = restorePlan(baseline, end, only(file, now));
  expect(plan[file]?.replace(/\s/g, '')).toBe(JSON.stringify(restored));
  expect(standingViolations(baseline, end, plan)).toEqual([]);
});
