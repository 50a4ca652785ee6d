import { relative, sep } from 'node:path';
import { pathToFileURL } from 'node:url';
import { collectFiles } from '../../../../../common/files/walk-files.ts';
import { inParallel } from '../../../../../common/waiting/in-parallel.ts';
import { tailText } from '../../../../../shared/text/cut-text.ts';
import { runProcess } from '../../../tools/commands/run-process.ts';
import type { GateProject } from '../../quality-context.ts';
import { resolveHook } from '../resolve-hook.ts';
import { withScript } from '../with-script.ts';
import { selectRelatedTests, testEnding } from './select-tests.ts';
import { isEnvironmentFailure } from './test-failure.ts';

const testWalk = {
  ignoreDirs: new Set(['node_modules', 'dist', 'build', 'ios', 'android']),
  skipDotDirs: true,
  include: (name: string) => testEnding.test(name),
  maxFiles: 400,
};

const testOptions = [
  '--test',
  '--experimental-strip-types',
  '--disable-warning=ExperimentalWarning',
  '--disable-warning=MODULE_TYPELESS_PACKAGE_JSON',
  '--test-reporter=spec',
];

export interface TestGateResult {
  ok: boolean;
  /** The test files that could run. */
  count: number;
  output: string;
  /** Those that have failed. */
  files: string[];
  /** Those that could not run. */
  skippedEnv: string[];
}

/** Node.js reads the name as a pattern, and would call `[locale]/page.test.ts` passed without having found it. */
const asItStands = (path: string) => `./${path.replace(/[[*?(]/g, '[$&]')}`;

/** Runs the project's tests that have to do with the changed files; nothing when there are none. */
export async function runRelatedTests(
  project: Pick<GateProject, 'projectDir' | 'env'>,
  aliasRoot: string,
  changed: readonly string[],
  signal?: AbortSignal,
): Promise<TestGateResult | undefined> {
  const { projectDir: cwd } = project;
  const all = await collectFiles(cwd, testWalk);
  const aliasPrefix = relative(cwd, aliasRoot).replaceAll(sep, '/');
  const tests = await selectRelatedTests(cwd, changed, all, aliasPrefix);
  if (tests.length === 0) return undefined;

  const env = { ...(project.env ?? process.env), VELMORA_ALIAS_ROOT: aliasRoot };
  const failures = new Map<string, string>();
  const skippedEnv: string[] = [];
  await withScript('resolve-hook.mjs', resolveHook, (hook) =>
    inParallel(tests, 4, async (test) => {
      const args = [...testOptions, '--import', pathToFileURL(hook).href, asItStands(test)];
      const { code, output } = await runProcess('node', args, { cwd, env, signal, timeoutMs: 60_000 });
      if (code === 0) return;
      if (isEnvironmentFailure(output)) skippedEnv.push(test);
      else failures.set(test, tailText(output, 3000));
    }),
  );
  const sections = [...failures].map(([test, output]) => `### ${test}\n${output}`);
  return {
    ok: failures.size === 0,
    count: tests.length - skippedEnv.length,
    output: tailText(sections.join('\n\n'), 5000),
    files: [...failures.keys()],
    skippedEnv,
  };
}
