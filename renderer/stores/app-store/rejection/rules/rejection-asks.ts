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

export const parseRejectionAsks = (rejection: Rejection | undefined): RejectionAsk[] =>
  [...(rejection?.text ?? '').matchAll(/^[^\S\r\n]*(\d\d?)[.)][^\S\r\n]+(\S.*)$/gm)].map(
    ([, n, text = '']) => ({
      n: Number(n),
      kind: askKindPatterns.find(([, words]) => words.test(text))?.[0] ?? 'other',
      text: text.trim(),
    }),
  );

const answerPatterns = {
  video: /recording|video|录屏/i,
  account: /demo account|sign in|login|账号/i,
  services: /services|third[ -]?party|外部服务/i,
  region: /region|countr|地区/i,
  purpose: /purpose|audience|how to use|用途/i,
};

/** Nothing for an ask whose subject is not known. */
export const notesCoverAsk = (notes: string, kind: RejectionAsk['kind']): boolean | undefined =>
  kind === 'other' ? undefined : answerPatterns[kind].test(notes);

/** The video is an item of its own. Without numbered asks only the person can tell. */
export const notesCoverAll = (notes: string | undefined, asks: readonly RejectionAsk[]): boolean =>
  notes !== undefined &&
  asks.length > 0 &&
  asks.every(({ kind }) => kind === 'video' || notesCoverAsk(notes, kind) !== false);
