import type { Rejection } from './rejection-text.ts';

/** One of the things that Apple numbered in its message. */
export interface RejectionAsk {
  n: number;
  kind: 'video' | 'account' | 'services' | 'region' | 'purpose' | 'other';
  text: string;
}

const askKindPatterns = [
  ['video', /screen[ -]?recording|video/i],
  ['account', /(demo|test) account|credentials|sign[ -]?in information/i],
  ['services', /external services|third[ -]?party|tools or platforms/i],
  ['region', /region|countr(y|ies)/i],
  ['purpose', /purpose|how to use|describ/i],
] as const;

const numbered = (text: string) =>
  Array.from(text.matchAll(/^[^\S\r\n]*(\d\d?)[.)][^\S\r\n]+(\S.*)$/gm), ([, n, words = '']) => ({
    n: Number(n),
    text: words.trim(),
  }));

export const parseRejectionAsks = (rejection: Rejection | undefined): RejectionAsk[] =>
  numbered(rejection?.text ?? '').map(({ n, text }) => ({
    ...{ n, text },
    kind: askKindPatterns.find(([, words]) => words.test(text))?.[0] ?? 'other',
  }));

/** The agent answers each ask under Apple's number. Of notes without numbers only the person can tell. */
export function notesCoverAsk(notes: string, ask: RejectionAsk): boolean | undefined {
  const answers = numbered(notes);
  return answers.length > 0 ? answers.some(({ n }) => n === ask.n) : undefined;
}

/** The video is an item of its own. */
export const notesCoverAll = (notes: string | undefined, asks: readonly RejectionAsk[]): boolean =>
  notes !== undefined &&
  asks.length > 0 &&
  asks.every((ask) => ask.kind === 'video' || notesCoverAsk(notes, ask) === true);
