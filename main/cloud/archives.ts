import http from 'node:http';
import https from 'node:https';
import { text } from 'node:stream/consumers';
import { CloudError, messageOf } from '../operations/errors.ts';
import { appText } from '../settings/language.ts';
import { replayUploadUrl } from './replay/store.ts';

const sliceBytes = 256 * 1024;
const patienceMs = 600_000;

/** Puts a gzip archive into its upload slot; gives up when the connection stands still for `idleMs`. */
export function putArchive(
  url: string,
  bytes: Uint8Array,
  onProgress: (sent: number, total: number) => void = () => {},
  idleMs = patienceMs,
): Promise<void> {
  if (url.startsWith(replayUploadUrl)) {
    onProgress(bytes.length, bytes.length);
    return Promise.resolve();
  }
  return new Promise((resolve, reject) => {
    const fail = (error: unknown) => {
      const message = appText('cloud.uploadFailed', { reason: messageOf(error) });
      reject(new CloudError({ status: 0, message }));
    };
    const { request } = url.startsWith('https:') ? https : http;
    const upload = request(url, {
      method: 'PUT',
      headers: {
        'content-type': 'application/gzip',
        'x-upsert': 'false',
        'content-length': bytes.length,
      },
      timeout: idleMs,
    });
    upload.on('timeout', () => upload.destroy(new Error(appText('cloud.uploadTimeout'))));
    let answered = false;
    upload.on('error', (error) => {
      // A server that refuses the archive early hangs up on the rest of it; its answer tells more.
      if (!answered) fail(error);
    });
    upload.on('response', (response) => {
      answered = true;
      const status = response.statusCode ?? 0;
      text(response).then((said) => {
        if (status >= 200 && status < 300) return resolve();
        const message = appText('cloud.uploadFailedStatus', { status, detail: said.slice(0, 200) });
        reject(new CloudError({ status, message }, true));
      }, fail);
    });

    let sent = 0;
    const sendOn = () => {
      while (sent < bytes.length) {
        const slice = bytes.subarray(sent, sent + sliceBytes);
        const roomLeft = upload.write(slice);
        sent += slice.length;
        onProgress(sent, bytes.length);
        if (!roomLeft) return void upload.once('drain', sendOn);
      }
      upload.end();
    };
    sendOn();
  });
}

const progressEveryMs = 150;

/** `total` is null when the server doesn't tell it. */
export async function downloadArchive(
  url: string,
  onProgress: (received: number, total: number | null) => void = () => {},
  signal?: AbortSignal,
): Promise<Uint8Array> {
  const limit = AbortSignal.timeout(patienceMs);
  const response = await fetch(url, { signal: signal ? AbortSignal.any([limit, signal]) : limit });
  const { status, body } = response;
  if (!response.ok || !body) {
    throw new CloudError({ status, message: appText('cloud.downloadFailedStatus', { status }) }, true);
  }
  const total = Number(response.headers.get('content-length')) || null;
  const chunks: Uint8Array[] = [];
  let received = 0;
  let toldAt = Date.now();
  for await (const chunk of body) {
    chunks.push(chunk);
    received += chunk.length;
    if (Date.now() - toldAt <= progressEveryMs) continue;
    toldAt = Date.now();
    onProgress(received, total);
  }
  onProgress(received, total);
  return Buffer.concat(chunks);
}
