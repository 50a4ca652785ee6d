import { expect, test } from 'vitest';
import { makeSlug, slugFitting } from '../../../shared/products/slug.ts';
import { bundleIdPlaceholders } from '../templates/placeholders.ts';

test.each([
  ['你好 World', 'web', /^nihao-world$/],
  ['绿茶店', 'web', /^lvchadian$/],
  ['Café Über', 'web', /^cafe-uber$/],
  ['API', 'web', /^api-[0-9a-f]{6}$/],
  ['Con', 'web', /^con-[0-9a-f]{6}$/],
  ['!!', 'game', /^game-[0-9a-f]{6}$/],
  ['ab', 'web', /^site-[0-9a-f]{6}$/],
  [
    'several words that together are much longer than a slug',
    'app',
    /^several-words-that-together-are-much$/,
  ],
] as const)('%s', (name, mode, slug) => {
  expect(makeSlug(name, mode)).toMatch(slug);
});

test.each([
  ['Kiln', 'a-website-for-my', 'kiln'],
  ['Kiln', 'site-1a2b3c', 'kiln'],
  ['Kiln', 'kiln-2', 'kiln-2'],
  ['App', 'app-1a2b3c', 'app-1a2b3c'],
  ['!', 'kiln', 'kiln'],
])('the website %s, kept as %s, gets %s into its address', (name, own, slug) => {
  expect(slugFitting(name, own)).toBe(slug);
});

test('identifiers for the stores begin with a letter where they must', () => {
  const ids = bundleIdPlaceholders('2048-game');
  expect(ids.__ANDROID_PACKAGE__).toMatch(/\.app_2048_game$/);
  expect(ids.__IOS_BUNDLE_ID__).toMatch(/\.2048-game$/);
});
