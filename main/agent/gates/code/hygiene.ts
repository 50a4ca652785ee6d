import { tailText } from '../../../../shared/text/cut-text.ts';
import { runProcess } from '../../tools/commands/run-process.ts';
import { checkableFiles } from '../checkable-files.ts';
import { type GateProject, gateEnabled } from '../quality-context.ts';
import { hygieneScript } from './hygiene-script.ts';
import { lineCount, maxFileLines } from './limits.ts';
import { withScript } from './with-script.ts';

/** The answer is one line: cut at its beginning, a long list of findings would read as none. */
const answerChars = 4_000_000;

/** Nothing when the project has no compiler to read its files with, or they are all deleted. */
async function runHygiene(
  { projectDir: cwd, env }: Pick<GateProject, 'projectDir' | 'env'>,
  files: string[],
  signal?: AbortSignal,
): Promise<string[] | undefined> {
  const { output } = await withScript('hygiene.cjs', hygieneScript(files), (script) =>
    runProcess('node', [script], { cwd, env, signal, timeoutMs: 60_000, keep: answerChars }),
  );
  try {
    return JSON.parse(output.slice(output.lastIndexOf('\n') + 1)).problems;
  } catch {
    if (!signal?.aborted) console.warn(`[quality] No hygiene check in ${cwd}:`, tailText(output, 500));
    return undefined;
  }
}

/** Every finding begins with its file. */
export const faultyFiles = (problems: readonly string[]): string[] => [
  ...new Set(problems.map((problem) => problem.slice(0, problem.indexOf(':')))),
];

/** The findings in these files; nothing when they were not looked at. */
export async function hygieneProblems(
  project: GateProject,
  paths: readonly string[],
  signal?: AbortSignal,
  faultyBefore: readonly string[] = [],
): Promise<string[] | undefined> {
  const files = checkableFiles(paths);
  if (files.length === 0 || !gateEnabled('hygiene')) return undefined;
  const problems = await runHygiene(project, files, signal);
  if (!problems) return undefined;

  // A small change must not force anybody to take apart a file that was long before.
  const isAboutLength = (problem: string, file: string) => problem.startsWith(`${file}: 文件 `);
  const long = files.filter(
    (file) => !faultyBefore.includes(file) && problems.some((problem) => isAboutLength(problem, file)),
  );
  if (long.length === 0) return problems;
  const before = await project.git.textsAtHead(project.projectDir, long);
  const waived = long.filter((_, index) => lineCount(before[index] ?? '') > maxFileLines);
  return problems.filter((problem) => !waived.some((file) => isAboutLength(problem, file)));
}

/** What a write tool adds to its answer about each file. One compiler reads them all. */
export async function hygieneNotes(
  project: GateProject,
  paths: readonly string[],
  signal?: AbortSignal,
): Promise<string[]> {
  const isOurs = project.template !== 'external';
  const problems = (isOurs && (await hygieneProblems(project, paths, signal))) || [];
  return paths.map((path) => {
    const own = problems.filter((problem) => problem.startsWith(`${path}:`));
    if (own.length === 0) return '';
    return `\n【规范检查】这个文件有下面的问题,趁现在改掉(文件 ≤300 行、函数 ≤60 行、不用 any、不留 console.log;拆文件按职责拆):\n${own.join('\n')}`;
  });
}
