const builtPattern = /✓ (Compiled|Ready|Compiling)|compiled successfully|Bundled \d+ms|Web Bundled/i;
const errorLinePattern =
  /^\s*[⨯✗×]|Failed to compile|Module not found|Unable to resolve|SyntaxError|Unexpected token|Expected '[;,)}]'|Parsing ecmascript|Build Error|Cannot find module|Type error:|ReferenceError|TypeError:/;
/** Next.js marks an experiment that is switched off like an error. */
const switchedOffPattern = /^\s+⨯ [a-z]\w*$/;
/** Somebody has left a page before all of it had arrived. */
const visitorLeftPattern = /Error: The destination stream (errored while writing data|closed early)\./;
/** Stands above the error of a file that can't be built. */
const unbuiltFilePattern = /^⨯ \.\/\S+:\d+:\d+/;
/** A browser that shows such a file may say so long after it is mended. */
const repeatedFilePattern = /^\[browser\]( Uncaught Error:)? \.\/\S+:\d+:\d+/;
const pageAnswerPattern = /^\s*GET (\S+) (\d{3}) /;
/** A call of the stack, or a line of the code shown with the error. */
const stackLinePattern = /^\s+at |^\s*>?\s*\d+\s*\||^\s*\|\s*\^/;

const isError = (line: string) =>
  errorLinePattern.test(line) && !switchedOffPattern.test(line) && !visitorLeftPattern.test(line);

const lineLength = 300;
const stackLines = 5;
const keptLines = 24;

interface BuildError {
  text: string;
  /** The page that has failed with it. */
  page?: string;
  /** Of a browser, or of a file that can't be built: over once any page answers. */
  isPassing: boolean;
}

/** The errors in a development server's log that no later build and no page that answers again has done away with. */
export function findBuildErrors(log: readonly string[], isNoise: (line: string) => boolean): string {
  let errors: BuildError[] = [];
  for (let at = 0; at < log.length; at++) {
    const line = log[at] ?? '';
    const [, page, status = ''] = pageAnswerPattern.exec(line) ?? [];
    if (builtPattern.test(line)) errors = [];
    else if (status === '200') errors = errors.filter((error) => !error.isPassing && error.page !== page);
    else if (status.startsWith('5')) for (const error of errors) error.page ??= page;
    const withFile = [log[at - 1] ?? '', line];
    if (!isError(line) || isNoise(line) || withFile.some((one) => repeatedFilePattern.test(one))) continue;
    const isPassing = line.startsWith('[browser]') || withFile.some((one) => unbuiltFilePattern.test(one));
    const lines = [line];
    while (lines.length <= stackLines && stackLinePattern.test(log[at + 1] ?? ''))
      lines.push(log[++at] ?? '');
    errors.push({ text: lines.map((one) => one.slice(0, lineLength)).join('\n'), isPassing });
  }
  // A game repeats its error with each picture that it draws.
  const told = new Set(errors.map(({ text }) => text));
  return [...told].join('\n').split('\n').slice(-keptLines).join('\n');
}
