/** What a development server has told about itself. */
export interface Announced {
  port: number;
  ready: boolean;
}

const readyLinePattern = /\bready\b|started server|Local:|Loopback:|Local\s+http|Waiting on http/i;
const portLinePattern = /(?:\b(?:trying|using|use)\s+(?:available\s+)?(?:port\s+)?|localhost:)(\d{4,5})\b/i;
const portChangePattern = /in use|another|localhost:/i;
/** The line in which a server names its own address; any other may speak of a database or an API. */
const ownAddressPattern =
  /(?:Local:?|Loopback:|Waiting on)\s+https?:\/\/(?:localhost|127\.0\.0\.1|\[::1\]):(\d{4,5})\b/i;
const pagePattern =
  /(\bLocal:?\s+|website is running at:?\s+)?https?:\/\/(?:localhost|127\.0\.0\.1|\[::1\]):(\d{4,5})(\/[\w%./~-]*[\w/]|\/?)/gi;

/** What is known after one more line of its output. */
export function readAnnouncement({ port, ready }: Announced, line: string): Announced {
  return {
    port: ownPort(line) ?? (ready ? undefined : changedPort(line)) ?? port,
    ready: ready || readyLinePattern.test(line),
  };
}

const ownPort = (line: string) => toPort(ownAddressPattern.exec(line));
const changedPort = (line: string) =>
  portChangePattern.test(line) ? toPort(portLinePattern.exec(line)) : undefined;
const toPort = (match: RegExpExecArray | null) => (match ? Number(match[1]) : undefined);

export interface NamedPage {
  port: string;
  path: string;
  /** Whether a server says of it where its website is. */
  isOwn: boolean;
}

/** All pages of this computer that lines name. */
export const pagesNamed = (lines: readonly string[]): NamedPage[] =>
  [...lines.join('\n').matchAll(pagePattern)].map(([, own, port = '', path]) => ({
    port,
    path: path || '/',
    isOwn: own !== undefined,
  }));
