import { expect, test } from 'vitest';
import { formatUploadSize } from '../../shared/text/format-bytes.ts';
import { pickedBytes } from '../release/oversize/picked-bytes.ts';
import { domainSteps } from './website/domain/domain-steps.ts';

test.for([
  [['TXT', 'A'], false, false, 'verify now TXT, point todo A'],
  [['TXT', 'A'], true, false, 'verify done TXT, point now A'],
  [['TXT', 'A'], false, true, 'verify now TXT, point done A'],
  [['CNAME'], false, false, 'point now CNAME'],
] as const)('a domain with %j, verified %s, configured %s: %s', ([types, verified, configured, said]) => {
  const records = types.map((type) => ({ type, name: '@', value: 'x' }));
  const steps = domainSteps({ domain: 'example.com', verified, configured, records });
  expect(
    steps.map((step) => `${step.key} ${step.state} ${step.records.map(({ type }) => type)}`).join(', '),
  ).toBe(said);
});

test('a picked file inside a picked folder is saved once', () => {
  const items = [
    { path: 'film', bytes: 100 },
    { path: 'film/a.mp4', bytes: 60 },
    { path: 'films.zip', bytes: 7 },
  ];
  expect(pickedBytes(items, ['film', 'film/a.mp4', 'films.zip'])).toBe(107);
  expect(pickedBytes(items, ['film/a.mp4'])).toBe(60);
});

test('sizes of uploads', () => {
  expect([0, 1536, 1_048_575, 1_048_576].map(formatUploadSize)).toEqual(['1KB', '2KB', '1024KB', '1.0MB']);
});
