import { createHash, type Hash, randomUUID } from 'node:crypto';
import type { JsonObject } from '../../../../shared/as-object.ts';
import type { StoredApp } from '../../apps.ts';
import type { Cloud } from '../../cloud.ts';
import { notFound, Refusal, type Routes, textOf } from '../../http/router.ts';
import { appStoreOf, changeAppStore } from './change-app-store.ts';

const pieceBytes = 5 * 1024 * 1024;
const mostBytes = 400 * pieceBytes;

/** Files for the reviewers. Nobody will look at them, so their pieces are counted and hashed, and not kept. */
export function reviewAttachments(cloud: Cloud): Routes {
  const { owned, shared } = cloud.apps;
  const arriving = new Map<string, { size: number; arrived: number; md5: Hash }>();
  const listOf = ({ app }: StoredApp) => appStoreOf(cloud.releases.of(app.id)).attachments;

  function reserve(stored: StoredApp, body: JsonObject) {
    const [id, fileName, size] = [randomUUID(), textOf(body.fileName), Number(body.fileSize)];
    if (!fileName || !(size > 0 && size <= mostBytes)) throw new Refusal(400, texts.unfit);
    arriving.set(id, { size, arrived: 0, md5: createHash('md5') });
    changeAppStore(cloud, stored, ({ attachments }) =>
      attachments.push({ id, fileName, state: 'AWAITING_UPLOAD' }),
    );
    const uploadOperations = Array.from({ length: Math.ceil(size / pieceBytes) }, (_, index) => {
      const offset = index * pieceBytes;
      return {
        url: `${cloud.address}/review-attachments/${id}/${offset}`,
        method: 'PUT',
        requestHeaders: [{ name: 'content-type', value: 'application/octet-stream' }],
        offset,
        length: Math.min(pieceBytes, size - offset),
      };
    });
    return { id, uploadOperations };
  }

  function commit(stored: StoredApp, { id, md5 }: JsonObject) {
    const attachment = listOf(stored).find((one) => one.id === id);
    const file = attachment && arriving.get(attachment.id);
    if (!attachment || !file) throw notFound();
    arriving.delete(attachment.id);
    if (file.arrived !== file.size || file.md5.digest('hex') !== md5) throw new Refusal(400, texts.damaged);
    changeAppStore(cloud, stored, () => Object.assign(attachment, { state: 'UPLOAD_COMPLETE' }));
    return { attachment };
  }

  return {
    'GET /api/apps/:appId/appstore/review-attachments': shared((_call, stored) => ({
      attachments: listOf(stored),
    })),
    'POST /api/apps/:appId/appstore/review-attachments': owned(({ body }, stored) =>
      body.action === 'commit' ? commit(stored, body) : reserve(stored, body),
    ),
    'PUT /review-attachments/:id/:offset': async ({ params: { id = '', offset }, request }) => {
      const file = arriving.get(id);
      if (!file) throw notFound();
      if (Number(offset) !== file.arrived) throw new Refusal(409, texts.damaged);
      for await (const part of request) {
        file.md5.update(part);
        file.arrived += part.length;
      }
    },
  };
}

const texts = {
  unfit: {
    zh: '这个文件是空的，或者超过了 2 GB',
    en: 'This file is empty, or larger than 2 GB',
    id: 'File ini kosong, atau lebih besar dari 2 GB',
  },
  damaged: {
    zh: '文件没有完整传到，请再传一次',
    en: "The file didn't arrive whole. Upload it again",
    id: 'File tidak sampai dengan utuh. Unggah lagi',
  },
};
