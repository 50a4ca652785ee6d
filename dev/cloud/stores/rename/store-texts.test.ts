/*
 * Checks `renamed` on names with taglines, names contained in one another, Chinese text and a name
 * with `$&`, which must be taken literally.
 */
import { expect, test } from 'vitest';
import { renamed } from './store-texts.ts';

test.each([
  [
    ['Tide: surf log', 'Tide'],
    'Ebb: surf log',
    'Ebb',
    'Tide: surf log. Tide helps',
    'Ebb: surf log. Ebb helps',
  ],
  [['Tide Log', 'Tide'], 'Tide Pro', 'TP', 'Tide Log, Tide, Tide Pro', 'Tide Pro, TP, Tide Pro'],
  [['Tide Log', 'Tide'], 'Tide', 'Tide', 'Tide Log is Tide', 'Tide is Tide'],
  [['Tide'], 'Ebb: tide tables', 'E', 'Tide helps', 'Ebb helps'],
  [['Ebb: tide tables'], 'Flood', 'F', 'Ebb helps', 'Flood helps'],
  [['潮汐表'], '$& 潮水', '潮水', '打开潮汐表', '打开$& 潮水'],
])('%j becomes %s, and stays so', (from, store, short, before, after) => {
  expect(renamed(before, { from, store, short })).toBe(after);
  // A second run must change nothing, even where the new name contains an old one, as "Ebb: tide
  // tables" does.
  expect(renamed(after, { from, store, short })).toBe(after);
});
