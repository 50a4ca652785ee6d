import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../desktop/windows/testing.ts';
import type { ChatMessage } from '../../../shared/records/chat-message.ts';
import { type Ask, draftListingCopy } from './draft-listing.ts';
import { clipAtBoundary, parseListingChoices, parseListingCopy } from './parse-listing.ts';
import { listingFacts } from './suggest-listing.ts';

const answer = (fields: object) =>
  JSON.stringify({ title: 'Photo Editor', shortDescription: 'Short', description: 'Long', ...fields });

test.each([
  ['one two three, four', 15, 'one two three'],
  ['a bcdefghijklm', 10, 'a bcdefghi'],
  ['记账、预算、报表和提醒', 8, '记账、预算'],
])('%s within %i', (text, limit, clipped) => {
  expect(clipAtBoundary(text, limit)).toBe(clipped);
});

test('a draft keeps only what a store would take', () => {
  const fields = {
    title: 'Photo\nEditor',
    category: 'MEDICAL',
    healthFeatures: ['magic'],
    iosSubtitle: '照片',
    iosKeywords: `photo, Photo，editor、photo  editor,照片,${'x'.repeat(95)},crop`,
    questions: [' Who? ', '', 3],
  };
  expect(parseListingCopy(answer(fields), 'en-US')).toEqual({
    ...JSON.parse(answer({})),
    language: 'en-US',
    category: 'MEDICAL',
    iosKeywords: 'photo editor,crop',
    questions: ['Who?'],
  });
  expect(() => parseListingCopy(answer({ description: ' ' }), 'id')).toThrow(
    'Invalid generated field: description',
  );
  const options = ['magic', { id: 'sleep', why: ' it\ntracks ' }, 'sleep', 'other'];
  expect(parseListingChoices(JSON.stringify({ options }), 'health')).toEqual([
    { id: 'sleep', why: 'it tracks' },
    { id: 'other' },
  ]);
});

test('what is too long or in the wrong language is asked for again, and kept when that fails', async () => {
  const title = 'The very best photo editor for everybody';
  const ask: Ask = async (task, { prompt }) => {
    if (task.kind === 'release-copy')
      return answer({ title, shortDescription: '修图', description: '很好用' });
    if (task.kind === 'release-shorten') throw new Error('timed out');
    return prompt === '修图' ? '“Edit\nphotos”' : 'Still 中文';
  };
  expect(await draftListingCopy(ask, '{}', 'en-US')).toMatchObject({
    title: 'The very best photo editor',
    shortDescription: 'Edit photos',
    description: '很好用',
  });
});

test('the model hears the beginning and the end of the chat, and no part of a secret', async () => {
  const { path: dir, remove } = await temporaryFolder();
  const key = `ghp_${'s'.repeat(36)}`;
  const files = {
    'README.md': `${'word '.repeat(597)}${key}`,
    'app/_layout.tsx': '',
    'app/shop/index.tsx': '',
  };
  for (const [path, text] of Object.entries(files)) {
    await mkdir(dirname(join(dir, path)), { recursive: true });
    await writeFile(join(dir, path), text);
  }
  const messages = Array.from(
    { length: 20 },
    (_, n): ChatMessage => ({ id: '', role: 'user', text: `${n + 1}`, createdAt: '' }),
  );
  const project = { id: 'a', name: 'Shed', slug: 'a', dir, createdAt: '', updatedAt: '' };
  const facts = await listingFacts({ ...project, kind: 'mobile', template: 'mobile-expo' }, messages, 'id');
  await remove();
  expect(facts).not.toContain('ghp_');
  expect(JSON.parse(facts)).toMatchObject({
    productFacts: { screens: ['app/shop/index.tsx'] },
    conversation: ['1', '2', '15', '16', '17', '18', '19', '20'].map((text) => ({ text })),
  });
});
