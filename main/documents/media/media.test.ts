import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import sharp from 'sharp';
import { afterAll, expect, test } from 'vitest';
import { temporaryFolder } from '../../../desktop/windows/testing.ts';
import { openBrowser } from '../../preview/pages/site.fixture.ts';
import { inlineHtmlImages } from './inline-html-images.ts';
import { loadImage } from './load-image.ts';
import { type MediaContext, resolveMedia } from './load-media.ts';

const { path: root, remove } = await temporaryFolder();
const { windows, close } = await openBrowser();
afterAll(() => Promise.all([close(), remove()]));
const context: MediaContext = {
  root,
  windows,
  attachments: () => [],
  charts: [{ type: 'bar', labels: ['a'], series: [{ name: 's', values: [1] }] }],
};
await sharp({ create: { width: 40, height: 20, channels: 3, background: 'red' } })
  .withMetadata({ orientation: 6 })
  .toFile(join(root, 'photo.JPEG'));
await writeFile(join(root, 'odd.gif'), 'odd');
await writeFile(join(root, 'a.svg'), '<svg/>');
await writeFile(join(root, 'big.png'), Buffer.alloc(15 * 1024 * 1024 + 1));

test('a photo is turned upright; a picture that cannot be measured gets a common size', async () => {
  const photo = await loadImage(root, 'photo.JPEG');
  expect(photo).toMatchObject({ mime: 'image/jpeg', ext: 'jpg', width: 20, height: 40 });
  expect(await sharp(photo.data).metadata()).toMatchObject({ format: 'jpeg', width: 20, height: 40 });
  expect(await loadImage(root, 'odd.gif')).toMatchObject({ width: 800, height: 600 });
});

test.each([
  ['a.svg', 'Not a supported image'],
  ['big.png', 'Image too large'],
  [' chart:1 ', 'chart:1 is referenced but charts[1] was not given'],
  ['chart:1a', 'File not found: chart:1a'],
])('%s is refused', (address, message) => expect(resolveMedia(context, [address])).rejects.toThrow(message));

test('a chart is drawn at twice its size, and web pictures are left out', async () => {
  const media = await resolveMedia(context, ['HTTPS://example.invalid/a.png', 'chart:0']);
  expect([...media]).toMatchObject([['chart:0', { width: 800, height: 450 }]]);
  const { data, info } = await sharp(media.get('chart:0')?.data)
    .removeAlpha()
    .raw()
    .toBuffer({ resolveWithObject: true });
  expect(info).toMatchObject({ width: 1600, height: 900 });
  const middle = (450 * 1600 + 800) * 3;
  expect(data.toString('hex', middle, middle + 3)).toBe('2f6feb');
});

test('HTML gets its own pictures inlined', async () => {
  const html = `<IMG alt="a > b" data-src="no.png" SRC = 'odd.gif'><img src="https://x/a.png"><img src="chart:0">`;
  expect(await inlineHtmlImages(html, context)).toMatch(
    /"no.png" SRC = 'data:image\/gif;base64,b2Rk'><img src="https:\/\/x\/a.png"><img src="data:image\/svg\+xml;base64,PHN2Z/,
  );
});
