/** The text of a `.env` file, as the frameworks of our projects read it. */

/** One assignment with its line end. A quoted value may run over several lines. */
const assignment =
  /^[ \t]*(?:export[ \t]+)?([A-Za-z_]\w*)[ \t]*=[ \t]*(?:('[^']*'|"(?:\\[\s\S]|[^"\\])*"|`[^`]*`)[ \t]*(?:#.*)?|(.*))$(\r?\n)?/gm;

export type Variables = Readonly<Record<string, string>>;

/** The frameworks hand these to the page, and so to every visitor. */
export const isPublicVariable = (name: string): boolean =>
  /^(?:(?:NEXT|NUXT|EXPO)_PUBLIC|PUBLIC|VITE|REACT_APP|VUE_APP)_/.test(name);

/** A later line wins. */
export function parseEnv(text: string): Map<string, string> {
  const found = new Map<string, string>();
  for (const [, name = '', quoted, bare = ''] of text.matchAll(assignment)) {
    found.set(name, plainValue(quoted, bare));
  }
  return found;
}

/**
 * The variables that these files set, a later file winning, with the references among them filled in. In single
 * quotes and behind a backslash a `$` is only a sign.
 */
export function resolveEnv(texts: readonly string[]): Map<string, string> {
  const lines = texts.flatMap((text) => [...text.matchAll(assignment)]);
  const found = lines
    .map(([, name = '', quoted, bare = '']) => ({ name, quoted, bare, value: plainValue(quoted, bare) }))
    .filter(({ value }) => value);
  const values = new Map(found.map(({ name, value }) => [name, value]));
  const filled = (text: string) =>
    text.replace(/\\\$|\$(?:\{(\w+)\}|(\w+))/g, (whole, braced?: string, plain?: string) =>
      whole === '\\$' ? '$' : (values.get(braced ?? plain ?? '') ?? whole),
    );
  return new Map(
    found.map(({ name, quoted, bare, value }) => [
      name,
      quoted?.startsWith("'") ? value : filled(unquoted(quoted, bare)),
    ]),
  );
}

const plainValue = (quoted: string | undefined, bare: string) =>
  unquoted(quoted, bare).replaceAll('\\$', '$');

function unquoted(quoted: string | undefined, bare: string): string {
  const text = quoted?.slice(1, -1) ?? bare.replace(/(^|\s)#.*$/, '').trim();
  return quoted?.startsWith('"')
    ? text.replace(/\\([nr"])/g, (_, sign: string) => escaped[sign] ?? sign)
    : text;
}
const escaped: Record<string, string> = { n: '\n', r: '\r' };

/** Replaces the lines of these variables in their places and adds what is missing at the end. */
export function setEnv(text: string, variables: Variables): string {
  const missing = new Map(Object.entries(variables));
  const changed = text.replace(
    assignment,
    (line: string, name: string, _quoted, _bare, end: string | undefined) => {
      if (!Object.hasOwn(variables, name)) return line;
      missing.delete(name);
      return `${name}=${written(variables[name] ?? '')}${end ?? ''}`;
    },
  );
  const added = [...missing].map(([name, value]) => `${name}=${written(value)}`);
  const kept = changed.trimEnd();
  return `${[...(kept ? [kept] : []), ...added].join('\n')}\n`;
}

/** The same text when the variable isn't there. */
export const removeEnv = (text: string, name: string): string =>
  text.replace(assignment, (line: string, found: string) => (found === name ? '' : line));

/**
 * In the first form that all frameworks read alike: none of them knows an escaped quote. A `$` before a name would be
 * taken for a variable, and one behind a backslash would swallow that.
 */
function written(value: string): string {
  const text = value.replace(/\$(?=[\w{])|(?<=\\)\$/g, '\\$');
  if (/^[^\s#'"`]*$/.test(text)) return text;
  if (value.includes('\n') && !/["\\\r]/.test(value)) return `"${text.replaceAll('\n', '\\n')}"`;
  const quote = ["'", '`'].find((sign) => !text.includes(sign));
  if (quote) return `${quote}${text}${quote}`;
  if (/^[^\s#'"`][^#\r\n]*(?<!\s)$/.test(text)) return text;
  // What still has every kind of quote comes back whole only here.
  return `"${text.replaceAll('"', '\\"').replaceAll('\r', '\\r').replaceAll('\n', '\\n')}"`;
}
