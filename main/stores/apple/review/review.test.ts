import { randomBytes } from 'node:crypto';
import { mkdir, symlink, truncate, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { appInCloud } from '../../../../dev/cloud/builds/app.fixture.ts';
import { startTestCloud } from '../../../../dev/cloud/control/test-cloud.fixture.ts';
import { testFolder } from '../../../account/session.fixture.ts';
import { signedInClient } from '../../../cloud/client.fixture.ts';
import { parseRejectionMessages, pickReviewSubmission } from './rejection-records.ts';
import { readReviewDocs } from './review-docs.ts';
import { uploadReviewVideo } from './upload-video.ts';

const { cloud } = await startTestCloud();

test('open issues go before a newer submission, and a draft is never read', () => {
  const one = (id: string, state: string, submittedDate?: string) => ({
    id,
    attributes: { state, submittedDate },
  });
  const [open, waiting] = [
    one('a', 'UNRESOLVED_ISSUES', '2030-01-01'),
    one('b', 'WAITING_FOR_REVIEW', '2030-02-01'),
  ];
  const [old, draft] = [one('c', 'COMPLETE', '2029-01-01'), one('d', 'READY_FOR_REVIEW')];
  expect(
    [
      [waiting, open],
      [draft, old, waiting],
      [draft, null],
    ].map(pickReviewSubmission),
  ).toEqual(['a', 'b', null]);
});

test("the reviewer's message goes before a later reply, as plain text and with its own reasons", () => {
  const messageBody =
    '<p>Hello&nbsp;&amp; see <a href="https://example.com/?a=1&amp;b=2">this</a></p><ul><li>1 < 2</li><li><me@example.com></li></ul>';
  const reviewer = {
    attributes: { createdDate: '2030-01-01', messageBody },
    relationships: { rejections: { data: [{ id: 'r' }] } },
  };
  const reply = { attributes: { createdDate: '2030-01-02', messageBody: 'Thanks' } };
  const included = ['r', 'other'].map((id) => ({
    id,
    type: 'reviewRejections',
    attributes: { reasons: [{ reasonSection: id }, {}] },
  }));
  expect(parseRejectionMessages([reply, reviewer], included)).toEqual({
    status: 'ok',
    at: '2030-01-01',
    text: 'Hello & see this (https://example.com/?a=1&b=2)\n\n- 1 < 2\n- <me@example.com>',
    reasons: [{ section: 'r', description: '' }],
  });
  expect(parseRejectionMessages([reply], included)).toMatchObject({ text: 'Thanks', reasons: [] });
  expect(parseRejectionMessages([{ attributes: { messageBody: ' ' } }], [])).toEqual({ status: 'none' });
});

test('a document that links out of the project is not read', async () => {
  const [project, outside] = [await testFolder(), join(await testFolder(), 'secret')];
  await mkdir(join(project, 'docs'));
  await writeFile(outside, 'secret');
  await symlink(outside, join(project, 'docs/ios-review-recording-script.md'));
  await writeFile(join(project, 'docs/ios-review-reply.md'), 'a'.repeat(20_001));
  expect(await readReviewDocs(project)).toEqual({ reply: 'a'.repeat(20_000), script: null });
});

test('a video arrives slice by slice; one that has shrunk is never committed', async () => {
  const app = await appInCloud(cloud.url);
  const client = signedInClient(cloud.url, app.tokens.access_token);
  const [file, size] = [join(await testFolder(), 'tour.mp4'), 6 * 1024 * 1024];
  await writeFile(file, randomBytes(size));
  const progress = vi.fn();
  expect(await uploadReviewVideo(client, app.id, file, progress)).toBe('tour.mp4');
  expect(progress.mock.calls.map(([sent]) => sent)).toEqual([0, expect.any(Number), size]);

  const shrinking: typeof client = {
    ...client,
    reserveReviewAttachment: (...given) =>
      truncate(file, size - 1).then(() => client.reserveReviewAttachment(...given)),
  };
  await expect(uploadReviewVideo(shrinking, app.id, file, progress)).rejects.toMatchObject({
    code: 'asc.videoShort',
  });
  const { attachments } = await client.reviewAttachments(app.id);
  expect(attachments.map(({ state }) => state)).toEqual(['UPLOAD_COMPLETE', 'AWAITING_UPLOAD']);
});
