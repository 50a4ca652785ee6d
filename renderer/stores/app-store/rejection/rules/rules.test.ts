import { expect, test } from 'vitest';
import { sampleAppStore } from '../../../../gallery/board/records.ts';
import { checklistDone, checklistItems } from './checklist.ts';
import { classifyRejection } from './classify-rejection.ts';
import { notesCoverAll, parseRejectionAsks } from './rejection-asks.ts';
import { rejectionFixRequest } from './rejection-fix-request.ts';
import { rejectionGistKeys } from './rejection-gist.ts';
import { asksForReviewNotes, asksForVideo, pastedRejection, type Rejection } from './rejection-text.ts';

const said = (text: string, section = '', description = ''): Rejection => ({
  status: 'ok',
  at: null,
  text,
  reasons: section ? [{ section, description }] : [],
});

test.each([
  [said('', '2.1.0 Performance', 'Information Needed'), 'reply', 'infoNeeded', 'reply'],
  [said('', 'Guideline 5.1.1(i)'), 'metadata', 'privacy', 'handled'],
  [said('', '5.1.1 Legal'), 'code', 'privacy', 'handled build'],
  [said('', '5.1.2 Legal'), 'settings', 'privacy', 'settings'],
  [said('', '2.3.6 Accurate'), 'settings', 'metadata', 'settings'],
  [said('It crashed.', '2.3.10 Accurate'), 'metadata', 'crash metadata', 'handled'],
  [said('Provide a demo account.', '4.3.0 Design'), 'code reply', 'demo spam', 'handled build reply'],
  [said('The app crashed on launch.'), '', 'crash', 'handled'],
  [
    pastedRejection('Hello,\n\nGuideline 4.3(a) - Design - Spam\n\nWe noticed'),
    'code',
    'spam',
    'handled build',
  ],
  [said('Provide a demo account and a description.'), 'reply', 'demo', 'reply'],
  [
    said('Put a demo account in the Notes field.', '4.2 Design'),
    'code reply',
    'notes minimum',
    'handled notes',
  ],
  [said('Send a screen-recording.', '5.2.1 Legal'), '', '', 'handled video'],
])('reads rejection %#', (rejection, classes, gist, items) => {
  const found = classifyRejection(rejection);
  const ids = checklistItems(found, asksForVideo(rejection), asksForReviewNotes(rejection));
  expect([found, rejectionGistKeys(rejection), ids].map((list) => list.join(' '))).toEqual([
    classes,
    gist,
    items,
  ]);
});

test("Apple's state speaks where its words are missing, and an invalid binary always needs code", () => {
  expect(classifyRejection(undefined, 'METADATA_REJECTED')).toEqual(['metadata']);
  expect(classifyRejection(said('Hello'), 'METADATA_REJECTED')).toEqual([]);
  expect(classifyRejection(said('', '2.3.3'), 'INVALID_BINARY')).toEqual(['code', 'metadata']);
});

test.each([
  ['1.0.0', '1.0.1', [], true],
  ['1.0.0', '1.0.0', ['build'], false],
  [undefined, '1.0.1', [], false],
  [undefined, '1.0.1', ['build'], true],
])('after %s was rejected, build %s with the ticks %j is new: %s', (versionString, version, ticked, done) => {
  const s = sampleAppStore({ stage: 'rejected', versionString, build: { ascBuildId: 'b', version } });
  expect(checklistDone(['build'], ticked, s).build).toBe(done);
});

test('the notes are done when they answer every numbered ask but the video', () => {
  const text =
    '1. A screen recording\r\n 2) Describe the app\r\n2.1 is no ask\n3. Third-party tools\n4. Say hello';
  const asks = parseRejectionAsks(said(text));
  expect(asks.map(({ n, kind }) => `${n} ${kind}`)).toEqual([
    '1 video',
    '2 purpose',
    '3 services',
    '4 other',
  ]);
  expect(notesCoverAll('Tides, no services', asks)).toBe(false);
  expect(notesCoverAll('2. It shows the tides.\n3. None', asks)).toBe(false);
  expect(notesCoverAll('2. It shows the tides.\n3. None\n4. Hello', asks)).toBe(true);
  expect(notesCoverAll('1. Tides', [])).toBe(false);
});

test('the agent gets Apple’s words, and writes a reply only where no notes are wanted', () => {
  const byReply = rejectionFixRequest(said('Please reply.', '2.1', 'Bugs'), ['code', 'reply'], 'Fix');
  expect(byReply.detail).toMatch(/:\n- 2\.1 · Bugs\n\nPlease reply\.$/);
  expect(byReply.howTo).toMatch(/ios-review-reply\.md[\s\S]*code \/ reply/);
  const byNotes = rejectionFixRequest(said('Use the Notes field.'), [], 'Fix');
  expect(byNotes.howTo).toContain('reviewInstructions');
  expect(byNotes.howTo).not.toMatch(/ios-review-reply|初步判断/);
  expect(rejectionFixRequest(undefined, [], 'Fix').detail).toContain('release_status');
});
