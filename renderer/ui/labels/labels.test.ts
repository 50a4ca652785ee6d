import { beforeEach, expect, test, vi } from 'vitest';
import { formatBytes } from '../../../shared/text/format-bytes.ts';
import { dateTimeLabel } from './dates.ts';
import { abbreviateCount, formatCompactNumber } from './numbers.ts';

beforeEach(() => {
  vi.stubGlobal('navigator', { languages: ['en-US'] });
});

test('a moment is named by its day', () => {
  const now = new Date(2026, 2, 7, 10, 0).getTime();
  const label = (...date: [number, number, number, number, number]) =>
    dateTimeLabel(new Date(...date).getTime(), now);
  expect(label(2026, 2, 7, 9, 5)).toBe('Today 09:05');
  expect(label(2026, 2, 6, 23, 59)).toBe('Yesterday 23:59');
  expect(label(2026, 0, 9, 10, 0)).toBe('1/9 10:00');
  expect(label(2025, 11, 31, 10, 0)).toBe('2025/12/31 10:00');
  expect(dateTimeLabel('no time', now)).toBe('');

  vi.stubGlobal('navigator', { languages: ['id-ID'] });
  expect(label(2026, 0, 9, 10, 0)).toBe('9/1 10:00');
  expect(label(2025, 11, 31, 10, 0)).toBe('31/12/2025 10:00');
});

test('sizes and counts', () => {
  expect([1023, 1536, 1.5 * 1024 ** 2].map(formatBytes)).toEqual(['1023 B', '2 KB', '1.5 MB']);
  expect(abbreviateCount(12345, 'zh')).toBe('1.2 万');
  expect(abbreviateCount(123456, 'en')).toBe('123K');
  expect(abbreviateCount(1234, 'id')).toBe('1,2 rb');
  expect([abbreviateCount(999, 'id'), abbreviateCount(0, 'en')]).toEqual(['999', null]);
  expect((['en', 'zh', 'id'] as const).map((locale) => formatCompactNumber(12345, locale))).toEqual([
    '12.35K',
    '1.23万',
    '12,35 rb',
  ]);
  expect([
    formatCompactNumber(100000, 'zh'),
    formatCompactNumber(999, 'id'),
    formatCompactNumber(-3, 'en'),
  ]).toEqual(['10万', '999', '0']);
});
