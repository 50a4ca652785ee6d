import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished, test } from 'vitest';
import { makeFetchAvatar } from './avatar.ts';

const folder = '/storage/v1/object/public/avatars/';

async function servePictures(answers: Record<string, { type: string; body: Buffer }>) {
  const asked: string[] = [];
  const server = createServer((request, response) => {
    const name = request.url?.slice(folder.length) ?? '';
    asked.push(name);
    const answer = answers[name];
    response.writeHead(answer ? 200 : 404, { 'content-type': answer?.type ?? 'image/png' });
    response.end(answer?.body);
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => void server.close());
  return { asked, at: `http://127.0.0.1:${(server.address() as AddressInfo).port}` };
}

test('pictures up to 1 MiB become data addresses and are fetched once; nothing else is fetched twice over', async () => {
  const small = Buffer.from('a picture');
  const { at, asked } = await servePictures({
    'nina.png': { type: 'image/png', body: small },
    'page.png': { type: 'text/html', body: small },
    'huge.png': { type: 'image/png', body: Buffer.alloc(1024 * 1024 + 1) },
  });
  const fetchAvatar = makeFetchAvatar();
  const picture = `data:image/png;base64,${small.toString('base64')}`;
  expect(await fetchAvatar(`${at}${folder}nina.png`)).toBe(picture);
  expect(await fetchAvatar(`${at}${folder}nina.png`)).toBe(picture);
  for (const name of ['page.png', 'huge.png', 'gone.png', 'gone.png'])
    expect(await fetchAvatar(`${at}${folder}${name}`)).toBeNull();
  expect(asked).toEqual(['nina.png', 'page.png', 'huge.png', 'gone.png', 'gone.png']);

  for (const address of [null, '', 'nina.png', `${at}/nina.png`, `http://192.168.1.1${folder}nina.png`])
    expect(await fetchAvatar(address)).toBeNull();
  expect(asked).toHaveLength(5);
});
