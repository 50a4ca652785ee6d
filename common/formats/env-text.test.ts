import { parseEnv as parseAsNode } from 'node:util';
import { expect, test } from 'vitest';
import { parseEnv, removeEnv, setEnv } from './env-text.ts';

const values = [
  'plain',
  '',
  'two words',
  'with # sign',
  "Mom's",
  'say "hi"',
  `both ' and "`,
  '{"type":"service"}',
  '-----BEGIN KEY-----\nabc\n-----END KEY-----',
  'a\nB=injected',
  `all ' " \` of them`,
  'pa$$word$1',
  'pa\\$word\\$',
  "#Mom's `key`",
];

test('every value comes back as it was, on a line of its own', () => {
  const variables = Object.fromEntries(values.map((value, i) => [`V${i}`, value]));
  const text = setEnv('', variables);
  expect(Object.fromEntries(parseEnv(text))).toEqual(variables);
  expect(text.split('\n')).toHaveLength(values.length + 1);
  // Node reads the same, but for what only frameworks unescape.
  const common = Object.entries(variables).filter(([, value]) => !value.includes('$'));
  expect(parseAsNode(text)).toMatchObject(Object.fromEntries(common));
});

test.each([
  JSON.stringify({ type: 'service_account', private_key: 'one\ntwo\n' }, null, 2),
  '{\n  "of": "Mom\'s",\n  "B": 1\n}',
])('a service account’s key is whole for Node too (%#)', (KEY) => {
  const text = setEnv('KEY=old\nA=1\n', { KEY });
  expect(parseAsNode(text)).toEqual({ KEY, A: '1' });
  expect(Object.fromEntries(parseEnv(text))).toEqual({ KEY, A: '1' });
  expect(removeEnv(text, 'KEY')).toBe('A=1\n');
});

test('other lines and comments stay', () => {
  const before = '# keys\nexport A="1" # old\nB=2 # two\n\nKEY=`x\ny`\nC=3\n\n\n';
  expect(setEnv(before, { A: 'new', D: '4' })).toBe('# keys\nA=new\nB=2 # two\n\nKEY=`x\ny`\nC=3\nD=4\n');
  expect(removeEnv(before, 'KEY')).toBe(before.replace('KEY=`x\ny`\n', ''));
  expect(Object.fromEntries(parseEnv(before))).toEqual({ A: '1', B: '2', KEY: 'x\ny', C: '3' });
});
