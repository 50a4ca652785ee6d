import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { expect, onTestFinished, test, vi } from 'vitest';
import { downloadArchive, putArchive } from './archives.ts';
import { answerOf, fetchWithTimeout } from './transfer.ts';

async function serve(answer: RequestListener): Promise<string> {
  const server = createServer(answer);
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => {
    server.closeAllConnections();
    server.close();
  });
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}/slot?token=1`;
}

const archive = Buffer.alloc(3_000_000, 'tova');

test('an archive arrives whole, with progress on the way', async () => {
  let received: Buffer | undefined;
  let headers = {};
  const url = await serve(async (request, response) => {
    headers = request.headers;
    received = await buffer(request);
    response.end();
  });
  const onProgress = vi.fn();
  await putArchive(url, archive, onProgress);
  expect(received?.equals(archive)).toBe(true);
  expect(headers).toMatchObject({
    'content-type': 'application/gzip',
    'x-upsert': 'false',
    'content-length': String(archive.length),
  });
  expect(onProgress).toHaveBeenCalledTimes(12);
  expect(onProgress.mock.calls[0]).toEqual([262_144, archive.length]);
  expect(onProgress.mock.lastCall).toEqual([archive.length, archive.length]);
});

test('uploads that fail tell why', async () => {
  const refusing = await serve((request, response) => {
    request.resume();
    response.writeHead(413).end('too large'.repeat(100));
  });
  await expect(putArchive(refusing, archive)).rejects.toMatchObject({
    status: 413,
    forUser: true,
    message: expect.stringMatching(/413: (too large){22}to\)/),
  });
  const breaking = await serve((request) => request.once('data', () => request.socket.destroy()));
  await expect(putArchive(breaking, archive)).rejects.toMatchObject({ status: 0, forUser: true });
  const silent = await serve(() => {});
  await expect(putArchive(silent, archive, undefined, 50)).rejects.toThrow(/timed out/);
});

test('nothing is sent to the address of a demonstration', async () => {
  const onProgress = vi.fn();
  await putArchive('replay://local', archive, onProgress);
  expect(onProgress.mock.calls).toEqual([[archive.length, archive.length]]);
});

test.each([true, false])('a download, its size told: %s', async (told) => {
  const url = await serve((request, response) => {
    expect(request.headers.authorization).toBeUndefined();
    if (told) response.setHeader('content-length', archive.length);
    response.write(archive.subarray(0, 1_000_000));
    response.end(archive.subarray(1_000_000));
  });
  const onProgress = vi.fn();
  expect(Buffer.from(await downloadArchive(url, onProgress)).equals(archive)).toBe(true);
  expect(onProgress.mock.lastCall).toEqual([archive.length, told ? archive.length : null]);
});

test('a refused download names its status, one that is cut off the network', async () => {
  const url = await serve((_request, response) => response.writeHead(404).end());
  await expect(downloadArchive(url)).rejects.toMatchObject({ status: 404, forUser: true });
  const breaking = await serve((_request, response) => {
    response.writeHead(200, { 'content-length': 10 });
    response.write('half', () => response.destroy());
  });
  await expect(downloadArchive(breaking)).rejects.toMatchObject({ code: 'net.unreachable' });
});

test('an answer that never ends is given up', async () => {
  const url = await serve((request, response) => {
    request.resume();
    Readable.from(
      Array(10_000)
        .keys()
        .map(() => archive),
    ).pipe(response);
  });
  await expect(downloadArchive(url, undefined, undefined, 5_000_000)).rejects.toThrow(/far too long/);
  await expect(fetchWithTimeout(url).then((answer) => answerOf(answer))).rejects.toThrow(/far too long/);
  await putArchive(url, archive);
});
