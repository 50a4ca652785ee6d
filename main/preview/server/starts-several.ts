/** Next.js has a flag of that name. What follows two dashes isn't for it. */
export const runsTurbo = /(?<![-\w])turbo\s(?!.*\s--\s)/;
const runsTogether = /(?<![-\w])(concurrently|npm-run-all|run-p|turbo|nx)\b/;
/** One `&`, neither `&&` nor `2>&1` nor a part of an address. */
const besideIt = /(?<![&>])&(?=\s|$)/;
/** The website beside them is often the project's own program, and must keep its port. */
const onlyBuilds = /\b(echo|css|tailwind(css)?|postcss|sass|tsc(?!-)|vite build)\b/;

/** What a script runs side by side, but for mere builds. What names alone stand for can't be told from here. */
export function serversOf(script: string): string[] | undefined {
  const isTogether = runsTogether.test(script);
  const programs = script.split(isTogether ? /["']\s+["']/ : besideIt);
  if (isTogether && programs.length === 1) return undefined;
  return programs.filter((program) => program.trim() && !onlyBuilds.test(program));
}

/** Whether a script starts several servers, as a website and its API. */
export const startsSeveral = (script: string): boolean => (serversOf(script)?.length ?? 2) > 1;
