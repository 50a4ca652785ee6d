import http from 'node:http';
import https from 'node:https';
import { mebibyte } from '../../shared/text/format-bytes.ts';
import { cloudArchiveLimit } from '../archive/tar-gz.ts';
import { AppError, CloudError, messageOf } from '../operations/errors.ts';
import { appText } from '../settings/language.ts';
import { replayUploadUrl } from './replay/store.ts';
import { reached } from './transfer.ts';

const sliceBytes = 256 * 1024;
const patienceMs = 600_000;
/** Files that can't be compressed grow a little when they are packed. */
const largestArchive = cloudArchiveLimit + 4 * mebibyte;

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
      beginningOf(response).then((said) => {
        if (status >= 200 && status < 300) return resolve();
        const message = appText('cloud.uploadFailedStatus', { status, detail: said });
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

async function beginningOf(response: http.IncomingMessage): Promise<string> {
  let said = '';
  for await (const part of response.setEncoding('utf8')) {
    said += part;
    if (said.length >= 200) break;
  }
  return said.slice(0, 200);
}

const progressEveryMs = 150;

/** `total` is null when the server doesn't tell it. */
type OnProgress = (received: number, total: number | null) => void;

export const downloadArchive = (
  url: string,
  onProgress: OnProgress = () => {},
  signal?: AbortSignal,
  mostBytes = largestArchive,
): Promise<Uint8Array> => reached(download(url, onProgress, signal, mostBytes), signal);

async function download(
  url: string,
  onProgress: OnProgress,
  signal: AbortSignal | undefined,
  mostBytes: number,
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
    if (received > mostBytes) throw new AppError('cloud.answerTooLong');
    if (Date.now() - toldAt <= progressEveryMs) continue;
    toldAt = Date.now();
    onProgress(received, total);
  }
  onProgress(received, total);
  return Buffer.concat(chunks);
}
