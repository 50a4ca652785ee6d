import { expect, test } from 'vitest';
import { cardPaths } from './file-names.ts';

test.each([
  ['`./docs/guide.md` and [it](docs/guide.md "Guide"), [more](b.PDF)', ['docs/guide.md', 'b.PDF']],
  ['`https://a.com/x.pdf` `/etc/x.txt` `~/x.md` `a/../x.md` `my file.md` `src/page.tsx`', []],
])('the files named in %s', (text, paths) => {
  expect(cardPaths(text)).toEqual(paths);
});

test('made files come first among the eight', () => {
  const named = Array.from({ length: 10 }, (_, place) => `${place}.md`);
  const text = named.map((name) => `\`${name}\``).join(' ');
  expect(cardPaths(text, ['my list.xlsx', '9.md'])).toEqual(['my list.xlsx', '9.md', ...named.slice(0, 6)]);
});
