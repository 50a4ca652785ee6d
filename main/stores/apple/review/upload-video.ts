import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { open, stat } from 'node:fs/promises';
import { basename } from 'node:path';
import type { CloudClient } from '../../../cloud/client.ts';
import type { UploadOperation } from '../../../cloud/endpoints/stores.ts';
import { AppError, messageOf } from '../../../operations/errors.ts';

const sliceLimitMs = 10 * 60_000;

/** The cloud gets the places from Apple; the bytes go there straight. Answers the file's name. */
export async function uploadReviewVideo(
  cloud: Pick<CloudClient, 'reserveReviewAttachment' | 'commitReviewAttachment'>,
  appId: string,
  file: string,
  onProgress: (sent: number, total: number) => void,
): Promise<string> {
  const fileName = basename(file);
  const { size } = await stat(file);
  onProgress(0, size);
  const { id, uploadOperations } = await cloud.reserveReviewAttachment(appId, fileName, size);
  await uploadReviewSlices(file, uploadOperations, (sent) => onProgress(sent, size));
  await cloud.commitReviewAttachment(appId, id, await md5File(file));
  return fileName;
}

async function uploadReviewSlices(file: string, slices: UploadOperation[], onSent: (sent: number) => void) {
  const video = await open(file);
  try {
    let sent = 0;
    for (const slice of slices) {
      const bytes = new Uint8Array(slice.length);
      const { bytesRead } = await video.read(bytes, 0, slice.length, slice.offset);
      if (bytesRead < slice.length) throw new AppError('asc.videoShort');
      if (!slice.url.startsWith('replay://')) await send(slice, bytes);
      sent += slice.length;
      onSent(sent);
    }
  } finally {
    await video.close();
  }
}

async function send({ url, method, requestHeaders }: UploadOperation, body: Uint8Array<ArrayBuffer>) {
  const response = await fetch(url, {
    method,
    headers: Object.fromEntries(requestHeaders.map(({ name, value }) => [name, value])),
    body,
    signal: AbortSignal.timeout(sliceLimitMs),
  }).catch((error: unknown) => {
    throw new AppError('cloud.uploadFailed', { reason: messageOf(error) });
  });
  await response.body?.cancel();
  if (!response.ok) throw new AppError('asc.videoBroke', { status: response.status });
}

async function md5File(file: string): Promise<string> {
  const hash = createHash('md5');
  for await (const piece of createReadStream(file)) hash.update(piece);
  return hash.digest('hex');
}
