const builtPattern = /✓ (Compiled|Ready|Compiling)|compiled successfully|Bundled \d+ms|Web Bundled/i;
const errorLinePattern =
  /^\s*[⨯✗×]|Failed to compile|Module not found|Unable to resolve|SyntaxError|Unexpected token|Expected '[;,)}]'|Parsing ecmascript|Build Error|Cannot find module|Type error:|ReferenceError|TypeError:/;
/** Next.js marks an experiment that is switched off like an error. */
const switchedOffPattern = /^\s+⨯ [a-z]\w*$/;
/** Somebody has left a page before all of it had arrived. */
const visitorLeftPattern = /Error: The destination stream (errored while writing data|closed early)\./;
/** Stands above the error of a file that can't be built, also where a browser repeats it later. */
const unbuiltFilePattern = /^(⨯|\[browser\]( Uncaught Error:)?) \.\/\S+:\d+:\d+/;
const pageAnsweredPattern = /^\s*GET \S+ 200 /;
const pageFailedPattern = /^\s*GET (\S+) 5\d\d /;
/** Browsers repeat what a server has said. */
const repeatedPattern = /^\[browser\] Uncaught /;
/** A call of the stack, or a line of the code shown with the error. */
const stackLinePattern = /^\s+at |^\s*>?\s*\d+\s*\||^\s*\|\s*\^/;

const isError = (line: string) =>
  errorLinePattern.test(line) && !switchedOffPattern.test(line) && !visitorLeftPattern.test(line);

const lineLength = 300;
const stackLines = 5;
const keptLines = 24;

/** The errors that a development server has printed since its last successful build. */
export function findBuildErrors(log: readonly string[], isNoise: (line: string) => boolean): string {
  const lines = log.slice(log.findLastIndex((line) => builtPattern.test(line)) + 1);
  // Mending a file isn't always told; a page that still has the fault says so again when it is asked for.
  const answeredAt = lines.findLastIndex((line) => pageAnsweredPattern.test(line));
  const isPageBack = (at: number) => {
    const said = lines[at]?.replace(repeatedPattern, '⨯ ') ?? '';
    if (!lines.includes(said)) return false;
    const after = lines.slice(lines.lastIndexOf(said));
    const failed = after.findIndex((line) => pageFailedPattern.test(line));
    const address = pageFailedPattern.exec(after[failed] ?? '')?.[1];
    return after.slice(failed).some((line) => line.trimStart().startsWith(`GET ${address} 200 `));
  };
  const isMended = (at: number) => {
    if (isPageBack(at)) return true;
    if (at < answeredAt && lines[at]?.startsWith('[browser]')) return true;
    const file = [lines[at], lines[at - 1]].find((line) => unbuiltFilePattern.test(line ?? ''));
    return file !== undefined && (at < answeredAt || file.startsWith('[browser]'));
  };
  const found = new Set<string>();
  for (let at = 0; at < lines.length; at++) {
    const line = lines[at] ?? '';
    if (!isError(line) || isNoise(line) || isMended(at)) continue;
    const error = [line];
    for (let more = 0; more < stackLines && stackLinePattern.test(lines[at + 1] ?? ''); more++) {
      error.push(lines[++at] ?? '');
    }
    // A game repeats its error with each picture that it draws.
    found.add(error.map((one) => one.slice(0, lineLength)).join('\n'));
  }
  return [...found].join('\n').split('\n').slice(-keptLines).join('\n');
}
