import { expect, test } from 'vitest';
import dark from './dark.css?raw';
import light from './light.css?raw';

const namesIn = (css: string) => [...new Set(css.match(/--[\w-]+(?=:)/g))].sort();

test('every colour has a value in both themes', () => {
  expect(namesIn(dark)).toEqual(namesIn(light));
  expect(namesIn(light)).toContain('--surface');
});
