import type { CheckContext } from '../check-context.ts';
import { searchCode } from '../code/search-code.ts';

export interface SecretFinding {
  file: string;
  line: number;
  kind: string;
  /** It lies in a file that goes out with the product. */
  shipped: boolean;
}

/** `${…}` is filled in when the code runs, which is just where a secret belongs. */
const isWritten = (value: string) => !value.includes('${');

const looksReal = (value: string) =>
  isWritten(value) &&
  (/\d/.test(value) || value.length >= 24) &&
  !/^(your|my|example|placeholder|changeme|xxx|<)/i.test(value);

/** The first that fits names a finding. `holds` judges the form's first group. */
const secretPatterns: { kind: string; form: RegExp; holds?(value: string): boolean }[] = [
  { kind: 'OpenAI/DeepSeek key', form: /\bsk-[\w-]{20,}/g },
  { kind: 'AWS Access Key', form: /\bAKIA[A-Z0-9]{16}\b/g },
  { kind: 'GitHub token', form: /\b(?:gh[pousr]|github_pat)_\w{20,}/g },
  { kind: 'Google API key', form: /\bAIza[\w-]{35}(?![\w-])/g },
  { kind: 'Stripe key', form: /\b[sr]k_(?:live|test)_[A-Za-z0-9]{20,}/g },
  { kind: 'Private key', form: /-----BEGIN (?:RSA |EC |OPENSSH )?PRIVATE KEY-----/g },
  {
    kind: 'DB URL with password',
    form: /\b(?:postgres(?:ql)?|mysql|mongodb(?:\+srv)?|redis):\/\/[^\s:/@]+:([^\s@]{4,256})@/gi,
    holds: isWritten,
  },
  {
    kind: 'Hard-coded password',
    form: /(?:passw(?:or)?d|secret|api[_-]?key|token)\s*[:=]\s*["'`]([^\s"'`]{8,})["'`]/gi,
    holds: looksReal,
  },
];

/** One pass over the code finds the few lines worth a closer look. */
const suspicious = new RegExp(secretPatterns.map(({ form }) => form.source).join('|'), 'i');

const helperFile =
  /(?:^|\/)(?:scripts?|tools?|e2e|tests?|__tests__|__mocks__|docs?|\.github|\.maestro|fixtures?)\/|\.(?:test|spec)\.[a-z]+$/i;

const secretKind = (line: string): string | undefined =>
  secretPatterns.find(({ form, holds }) =>
    line.matchAll(form).some(([, value = '']) => holds?.(value) ?? true),
  )?.kind;

/** Those in shipped files, else those in helper files: however many the tests hold, they hide no real one. */
export async function findSecrets(context: CheckContext): Promise<SecretFinding[]> {
  const limit = 200;
  const findings: Record<'shipped' | 'helper', SecretFinding[]> = { shipped: [], helper: [] };
  for (const { file, line, match } of await searchCode(context, suspicious, { limit: Infinity })) {
    const shipped = !helperFile.test(file);
    const list = shipped ? findings.shipped : findings.helper;
    const kind = list.length < limit && secretKind(match.input);
    if (kind) list.push({ file, line, kind, shipped });
  }
  return findings.shipped.length > 0 ? findings.shipped : findings.helper;
}
