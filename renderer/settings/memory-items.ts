export const parseMemoryItems = (markdown: string): string[] =>
  markdown
    .split('\n')
    .map((line) => line.replace(/^\s*-\s+/, '').trim())
    .filter(Boolean);

export const formatMemoryItems = (items: readonly string[]): string =>
  items.map((item) => `- ${item}`).join('\n');
