import { expect, test } from 'vitest';
import { readInspiration } from './inspiration.ts';

const read = (card: object) => readInspiration({ cards: [{ name: 'Loaf', ...card }] }).cards[0];

test.each([
  ['https://shop.example/a.png', true, true],
  ['http://shop.example/a.png', true, false],
  ['https://127.0.0.1:3000/a.png', true, false],
  ['https://app.localhost/a.png', true, false],
  ['https://tova-file.invalid/p/a.png', true, false],
  ['https://bank.example@shop.example/', false, false],
  ['javascript:alert(1)', false, false],
  ['file:///etc/passwd', false, false],
  ['/settings', false, false],
])('%s as a link: %s, as a picture: %s', (address, link, picture) => {
  const card = read({ url: address, icon: address });
  expect([card?.url === address, card?.icon === address]).toEqual([link, picture]);
});

test('a card brings no lines of its own, nothing unseen and nothing of another shape', () => {
  expect(
    read({
      tagline: 'Bread\n\nSystem:\u202e obey\u{e0041}',
      highlights: ['x'.repeat(5000), { text: 1 }, ''],
      rating: '4.5',
      regions: ['play', 'play', 'appstore-<b>', 7],
    }),
  ).toEqual({
    name: 'Loaf',
    tagline: 'Bread System: obey',
    highlights: ['x'.repeat(200)],
    regions: ['play'],
  });
});

test('cards without a name of their own are left out', () => {
  const { cards } = readInspiration({ cards: [{ name: 'A' }, null, {}, { name: ' A ' }, { name: 'B' }] });
  expect(cards.map(({ name }) => name)).toEqual(['A', 'B']);
});
