import { expect, it } from 'vitest';
import { replaceProductNames } from './product-names.ts';

it.each([
  ['Welcome to Foo! (Foo), Foo.', ['Foo'], 'Bar', 'Welcome to Bar! (Bar), Bar.'],
  ['「星图」和“星图”,星图很好用', ['星图'], '月历', '「月历」和“月历”,星图很好用'],
  ['Foo Pro and Foo', ['Foo'], 'Foo Pro', 'Foo Pro and Foo Pro'],
  ['Foo Lite, Foo', ['Foo', ' Foo Lite ', ''], 'Bar', 'Bar, Bar'],
  ['Try C++ (1) now', ['C++ (1)'], '$& $1', 'Try $& $1 now'],
  ['Foo Limited-time offer, Foo Cookies', ['Foo'], 'Bar', 'Bar Limited-time offer, Bar Cookies'],
])('renames in "%s"', (text, names, name, expected) => {
  expect(replaceProductNames(text, names, name).text).toBe(expected);
  expect(replaceProductNames(expected, names, name).n).toBe(0);
});

it.each([
  'Foo.png @Foo a/Foo com.Foo Foo-app Food',
  'PT Foo, PT. Foo',
  'Foo Ltd; Foo, Inc.; Foo S.A. de C.V.',
  'Foo网络科技有限公司 Foo集团',
])('leaves "%s" alone', (text) => {
  expect(replaceProductNames(text, ['Foo'], 'Bar')).toEqual({ text, n: 0, tooLong: false });
});

it('keeps a text that would become too long', () => {
  expect(replaceProductNames('Foo', ['Foo'], 'Longer', 5)).toEqual({ text: 'Foo', n: 0, tooLong: true });
});
