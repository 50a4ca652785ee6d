/** What the gates found, grouped and scrubbed so that it can leave this computer. */

import type { CheckKind } from '../../../shared/records/chat-message.ts';
import { cutText } from '../../../shared/text/cut-text.ts';

export type GateCode = 'tc' | 'hy' | 'ts' | 'pv' | 'rv';

export const gateCodes: Partial<Record<CheckKind, GateCode>> = {
  typecheck: 'tc',
  hygiene: 'hy',
  tests: 'ts',
  preview: 'pv',
  review: 'rv',
};

export interface GateIssue {
  gate: GateCode;
  /** The same for problems of one sort. */
  key: string;
  sample: string;
}

export const issueId = ({ gate, key }: GateIssue) => `${gate}:${key}`;

const hygieneIssueKinds: [RegExp, string][] = [
  [/文件 \d+ 行/, 'file-too-long'],
  [/函数 .+ \d+ 行/, 'function-too-long'],
  [/处 any/, 'no-any'],
  [/console\.log/, 'console-log'],
  [/use client/, 'client-imports-server'],
];

const withoutLocation = (line: string) => line.replace(/^[^\s:]+(?::\d+(?:,\d+)*)?:\s*/, '');

type LineReader = (line: string) => { key: string; text: string } | undefined;

const thrownError: LineReader = (line) => {
  const [, name, rest = ''] =
    /\b((?:Assertion|Type|Reference|Syntax|Range)?Error)\b:?\s*(.*)/.exec(line) ?? [];
  if (!name) return undefined;
  return { key: cutText(`${name}:${normalizeIssueKey(rest || name)}`, 60), text: `${name}: ${rest}` };
};

const lineReaders: Record<GateCode, LineReader> = {
  tc(line) {
    const [, key, text = ''] = /error (TS\d{4,5}):(.*)/.exec(line) ?? [];
    return key ? { key, text } : undefined;
  },
  hy: (line) => ({
    key: hygieneIssueKinds.find(([pattern]) => pattern.test(line))?.[1] ?? 'other',
    text: withoutLocation(line),
  }),
  rv(line) {
    const text = withoutLocation(line);
    return { key: normalizeIssueKey(text.split(/[,，]/, 1)[0] ?? ''), text };
  },
  ts: thrownError,
  pv: thrownError,
};

export function extractGateIssues(kind: CheckKind | undefined, output: string): GateIssue[] {
  const gate = gateCodes[kind ?? 'typecheck'];
  if (!gate) return [];
  const issues = new Map<string, GateIssue>();
  for (const line of output.split('\n').map((text) => text.trim())) {
    const found = line ? lineReaders[gate](line) : undefined;
    if (!found?.key || issues.has(found.key)) continue;
    issues.set(found.key, { gate, key: found.key, sample: scrubIssueText(found.text) });
  }
  return [...issues.values()];
}

export function scrubIssueText(text: string): string {
  // No name is longer. Without an end, the line of a bundle that a compiler quotes would take its length squared.
  const scrubbed = text
    .replace(/https?:\/\/\S+/g, '<url>')
    .replace(/[\w.+-]{1,64}@[\w-]+(?:\.[\w-]+)+/g, '<email>')
    .replace(/(?:\b[A-Za-z]:)?(?:[\w.@~-]{0,255}[/\\])+[\w.@-]+/g, '<file>')
    .replace(/(['"`])([^'"`\n]*)\1/g, (run, quote: string, inside: string) =>
      inside.length > 40 ? `${quote}…${quote}` : run,
    );
  return cutText(scrubbed.replace(/\s+/g, ' ').trim(), 160);
}

function normalizeIssueKey(text: string): string {
  const general = scrubIssueText(text)
    .toLowerCase()
    .replace(/(['"`]).*?\1/g, '<q>')
    .replace(/\d+/g, '<n>');
  const [sentence = ''] = general.split(/[。;；!！?？]|\.\s/, 1);
  return cutText(sentence.replace(/[,，:：]+$/, '').trim(), 60);
}
