import { mebibyte } from '../../shared/text/format-bytes.ts';
import { cloudArchiveLimit } from '../archive/tar-gz.ts';
import { AppError, CloudError, messageOf } from '../operations/errors.ts';
import { appText } from '../settings/language.ts';
import { replayUploadUrl } from './replay/store.ts';
import { fetchAnswer, reached } from './transfer.ts';

const sliceBytes = 256 * 1024;
const patienceMs = 600_000;
/** Files that can't be compressed grow a little when they are packed. */
const largestArchive = cloudArchiveLimit + 4 * mebibyte;

/** Puts a gzip archive into its upload slot; gives up when the connection stands still for `idleMs`. */
export async function putArchive(
  url: string,
  bytes: Uint8Array,
  onProgress: (sent: number, total: number) => void = () => {},
  idleMs = patienceMs,
): Promise<void> {
  if (url.startsWith(replayUploadUrl)) return onProgress(bytes.length, bytes.length);
  const idle = new AbortController();
  const limit = setTimeout(() => idle.abort(new Error(appText('cloud.uploadTimeout'))), idleMs);
  let sent = 0;
  const body = new ReadableStream({
    pull(upload) {
      const slice = bytes.subarray(sent, sent + sliceBytes);
      upload.enqueue(slice);
      sent += slice.length;
      onProgress(sent, bytes.length);
      limit.refresh();
      if (sent === bytes.length) upload.close();
    },
  });
  const upload = {
    method: 'PUT',
    headers: {
      'content-type': 'application/gzip',
      'x-upsert': 'false',
      'content-length': String(bytes.length),
    },
    body,
    duplex: 'half',
    signal: idle.signal,
  };
  try {
    const response = await fetchAnswer(url, upload);
    if (response.ok) return await response.body?.cancel();
    const { status } = response;
    const detail = (await response.text()).slice(0, 200);
    throw new CloudError({ status, message: appText('cloud.uploadFailedStatus', { status, detail }) }, true);
  } catch (error) {
    if (error instanceof CloudError) throw error;
    // `fetch` itself only says that it has failed.
    const reason = messageOf(error instanceof Error && error.cause ? error.cause : error);
    throw new CloudError({ status: 0, message: appText('cloud.uploadFailed', { reason }) });
  } finally {
    clearTimeout(limit);
  }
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
