import { expect, test } from 'vitest';
import type { StackCandidate } from '../../../shared/records/product-code.ts';
import { freshForm, withMigration } from '../../new-project/form/project-form.ts';
import { noRepoAccess, withRepoUrl } from '../../repositories/repo-access.ts';
import { type SigningAnswers, signingPlan } from '../signing/signing-plan.ts';
import { emptyImportForm, importSource } from './import-form.ts';
import {
  availableTargets,
  missingToFinish,
  preferTargets,
  targetBlockReason,
  toggleTarget,
} from './import-targets.ts';
import { repoInClipboard } from './source/use-clipboard-repo.ts';

test.for<[SigningAnswers, string | undefined]>([
  [{}, undefined],
  [{ playBefore: false }, 'fresh'],
  [{ playBefore: true }, undefined],
  [{ playBefore: true, hasKeystore: true }, 'keystore'],
  [{ playBefore: true, hasKeystore: false }, undefined],
  [{ playBefore: true, hasKeystore: false, appSigning: true }, 'reset-upload-key'],
  [{ playBefore: true, hasKeystore: false, appSigning: false }, 'new-package'],
])('the answers %j give the plan %s, without which only Android waits', ([answers, plan]) => {
  expect(signingPlan(answers)).toBe(plan);
  expect(missingToFinish(['android'], answers, 'Tide')).toBe(plan ? undefined : 'pubb.add.needSigning');
  expect(missingToFinish(['ios'], answers, 'Tide')).toBeUndefined();
});

test('a product goes only where its code can, and somewhere even if that was not preferred', () => {
  const flutter: StackCandidate = {
    appRoot: '.',
    stack: 'flutter',
    android: true,
    ios: true,
    iosBuildable: false,
    webDeployable: false,
    identifiers: {},
  };
  expect(targetBlockReason(flutter, 'ios')).toBe('ios-phase2');
  expect(toggleTarget(['android'], 'ios', flutter)).toEqual(['android']);
  expect(preferTargets(availableTargets(flutter), ['web'])).toEqual(['android']);
  expect(preferTargets(['android', 'ios'], ['web', 'ios'])).toEqual(['ios']);
});

test.for<[typed: string, branchBefore: string, source: object | undefined]>([
  ['github.com/a/b/tree/dev', 'main', { url: 'https://github.com/a/b', branch: 'dev', token: 'secret' }],
  ['github.com/a/b/tree/dev', 'mine', { url: 'https://github.com/a/b', branch: 'mine', token: 'secret' }],
  ['https://git.example.com/a/b', ' ', { url: 'https://git.example.com/a/b', branch: 'main' }],
  ['git@intranet:a b/c', 'main', { url: 'git@intranet:a b/c', branch: 'main' }],
  ['  ', 'main', undefined],
])('%s is staged with the right branch, and with a token only at its own host', ([typed, branch, source]) => {
  const repo = withRepoUrl({ ...withRepoUrl(noRepoAccess, 'c/d'), branch, token: ' secret ' }, typed);
  expect(importSource({ ...emptyImportForm, repo })).toEqual(source && { origin: 'repo', ...source });
});

test.for<[string, string | undefined]>([
  ['git@github.com:a/b.git', 'https://github.com/a/b'],
  ['either/or', undefined],
  [`https://github.com/a/b?${'x'.repeat(400)}`, undefined],
])('only a whole, short address in the clipboard is offered (%#)', ([text, url]) => {
  expect(repoInClipboard(text)?.url).toBe(url);
});

test('code that cannot be published arrives in the form for a new website', () => {
  const git = 'https://git.example.com/a/app.git';
  expect(withMigration(freshForm('web', 'en'), { git, materials: true })).toMatchObject({
    name: 'app',
    codeRoute: 'migrate',
    migrateFrom: 'git',
    gitUrl: git,
    materials: git,
  });
});
