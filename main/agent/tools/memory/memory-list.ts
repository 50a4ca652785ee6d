import { cutText } from '../../../../shared/text/cut-text.ts';

const memoryLimits = { entries: 40, entryChars: 300, totalChars: 4000 };
/** A shorter entry is found inside a new one by mere chance. */
const replaceableKey = 6;

export type MemoryResult = { markdown: string } & (
  | { status: 'added' | 'duplicate'; entry: string }
  | { status: 'replaced'; entry: string; replaced: string[] }
  | { status: 'full'; reason: 'entries' | 'chars' }
  | { status: 'empty' }
);

/** What entries are compared by. */
const memoryKey = (text: string): string => text.toLowerCase().replace(/[\s,.。;:!?、"'「」“”‘’()*`_-]/g, '');

const entriesOf = (markdown: string): string[] =>
  markdown.split(/\r?\n/).flatMap((line) => /^\s*[-*•]\s+(\S.*)/.exec(line)?.[1]?.trimEnd() ?? []);

const listOf = (entries: string[]): string => entries.map((entry) => `- ${entry}`).join('\n');

function entryOf(text: string, maxChars: number): string {
  // "1.5 倍行距" begins with a number, not with the first item of a list.
  const bare = text.replace(/\s+/g, ' ').replace(/^ ?([-*•]|\d+(\.(?!\d)|[、)]))/, '');
  return cutText(bare.trim(), maxChars).trim();
}

export function addMemoryEntry(memory: string, text: string, limits = memoryLimits): MemoryResult {
  const entries = entriesOf(memory);
  const unchanged = { markdown: listOf(entries) };
  const entry = entryOf(text, limits.entryChars);
  const key = memoryKey(entry);
  if (!key) return { ...unchanged, status: 'empty' };
  const known = entries.find((old) => memoryKey(old).includes(key));
  if (known) return { ...unchanged, status: 'duplicate', entry: known };

  const isCovered = (old: string) => memoryKey(old).length >= replaceableKey && key.includes(memoryKey(old));
  const next = [...entries.filter((old) => !isCovered(old)), entry];
  const markdown = listOf(next);
  if (next.length > limits.entries) return { ...unchanged, status: 'full', reason: 'entries' };
  if (markdown.length > limits.totalChars) return { ...unchanged, status: 'full', reason: 'chars' };
  const replaced = entries.filter(isCovered);
  return replaced.length > 0
    ? { markdown, status: 'replaced', entry, replaced }
    : { markdown, status: 'added', entry };
}

export function memoryResultText(result: MemoryResult): string {
  switch (result.status) {
    case 'added':
      return `saved: ${result.entry}`;
    case 'replaced': {
      const count = result.replaced.length;
      return `saved: ${result.entry} (replaced ${count} older ${count === 1 ? 'entry' : 'entries'})`;
    }
    case 'duplicate':
      return `already saved: ${result.entry}`;
    case 'full':
      return `memory is full (${result.reason === 'entries' ? 'too many entries' : 'too long'}); nothing was saved. Tell the user they can review and delete saved items in settings.`;
    case 'empty':
      return 'nothing to save (empty text)';
  }
}

export function forgetMemoryEntries(memory: string, about: string): { markdown: string; removed: string[] } {
  const entries = entriesOf(memory);
  const wanted = memoryKey(about);
  const isAbout = (entry: string) =>
    wanted.length >= 2 && (memoryKey(entry).includes(wanted) || wanted.includes(memoryKey(entry)));
  return { markdown: listOf(entries.filter((entry) => !isAbout(entry))), removed: entries.filter(isAbout) };
}
