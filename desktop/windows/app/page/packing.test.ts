import { expect, test } from 'vitest';
import { packing } from './packing.ts';

const { pack, toText, fromText, toPieces, fromPieces } = packing();
const longText = 'é澄\n"~"'.repeat(150_000);

test.each([
  ['plain data', { a: [1, 'x', true, null], b: { c: '"~"\n' } }],
  ['nothing', undefined],
  ['absent and null in lists and records', [undefined, null, { a: undefined, b: null }]],
  ['numbers that JSON loses', [Number.NaN, Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY]],
  ['records that look like marks', { '~': 'undefined', is: { '~': undefined } }],
  [
    'bytes',
    { first: new Uint8Array([0, 10, 255]), list: [new Uint8Array(), new Uint8Array(70_000).fill(9)] },
  ],
  ['long texts beside bytes', [longText, new Uint8Array([1]), { longText }]],
  ['a text with half a character', [`${longText}\ud83d`]],
])('%s arrives as it was', (_, value) => {
  expect(fromText(toText(pack(value)))).toStrictEqual(value);
  expect(fromPieces(toPieces(pack(value)))).toStrictEqual(value);
});

test('only the seen part of a larger buffer travels', () => {
  const part = new Uint8Array([1, 2, 3, 4]).subarray(1, 3);
  expect(fromText(toText(pack(part)))).toStrictEqual(new Uint8Array([2, 3]));
});

test('a function is refused instead of lost', () => {
  expect(() => pack({ onClick() {} })).toThrow("can't be sent");
});
