import { expect, test, vi } from 'vitest';
import { makeTranslator } from '../../../shared/messages/translate.ts';
import { inspireMessages } from '../../messages/inspire/inspire-messages.ts';
import { popularity, regionBadges } from './card-facts.ts';

vi.mock('../../ui/bridge.ts', () => ({ velmora: {} }));

const t = makeTranslator(inspireMessages, 'en');
const listed = (store: string, codes: string) => codes.split(' ').map((code) => `${store}-${code}`);

test.each([
  [listed('appstore', 'us cn hk tw jp kr sg id in gb de br'), 'App Store: all 12 regions', false],
  [
    listed('appstore', 'us cn hk tw gb br'),
    'App Store: 6/12 regions (not in Japan, South Korea, Singapore, Indonesia, India, Germany)',
    false,
  ],
  [listed('appstore', 'jp fr'), 'App Store: only in Japan, FR', true],
  [
    ['play', ...listed('play', 'us hk tw jp kr sg id in gb de')],
    'Google Play: 10/11 regions (not in Brazil)',
    false,
  ],
  [['play'], 'Google Play (US)', false],
])('the badge of %j', (regions, text, warning) => {
  expect(regionBadges(t, regions).map((badge) => [badge.text, badge.warning ?? false])).toEqual([
    [text, warning],
  ]);
});

test.each([
  [
    { rating: 4, rating_count: 15_300, installs: '500,000+', mentions: 3 },
    '4.0 ★ · 15K ratings · 500K+ installs',
  ],
  [{ installs: '5M+' }, '5M+ installs'],
  [{ rating: 0, mentions: 3 }, 'Reviews that mention it: 3'],
  [{}, ''],
])('the popularity of %j', (card, text) => expect(popularity(t, 'en', card)).toBe(text));
