/** A tool call that a model wrote into its text, in its own markup, instead of sending it as one. */
export interface WrittenCall {
  toolName: string;
  /** As JSON text. */
  input: string;
}

const mark = '[｜|]{1,2}DSML[｜|]{1,2}\\s*';
const firstTag = /<[｜|]{1,2}DSML/;
const invokeBlock = new RegExp(`<${mark}invoke\\s+name="([^"]+)"\\s*>(.*?)</${mark}invoke\\s*>`, 'gs');
const parameterBlock = new RegExp(
  `<${mark}parameter\\s+name="([^"]+)"(?:\\s+string="(true|false)")?\\s*>(.*?)</${mark}parameter\\s*>`,
  'gs',
);

const dsmlOpenings = ['<｜｜DSML', '<｜DSML', '<||DSML'];

/** Whether the text is the beginning of the markup, or may become it. */
export function mayOpenDsml(text: string): boolean {
  const head = text.slice(0, 8);
  return dsmlOpenings.some((opening) => opening.startsWith(head) || head.startsWith(opening));
}

/** The calls in a text and what stands before them; nothing without one complete call. */
export function parseDsmlCalls(text: string): { prefix: string; calls: WrittenCall[] } | undefined {
  const start = text.search(firstTag);
  if (start < 0) return undefined;
  const calls = [...text.slice(start).matchAll(invokeBlock)].map(([, toolName = '', body = '']) => ({
    toolName,
    input: JSON.stringify(parametersOf(body)),
  }));
  return calls.length > 0 ? { prefix: text.slice(0, start), calls } : undefined;
}

function parametersOf(body: string): Record<string, unknown> {
  return Object.fromEntries(
    [...body.matchAll(parameterBlock)].map(([, name, isText, value = '']) => [
      name,
      isText === 'false' ? jsonOrText(value) : value,
    ]),
  );
}

function jsonOrText(value: string): unknown {
  try {
    return JSON.parse(value);
  } catch {
    return value;
  }
}
