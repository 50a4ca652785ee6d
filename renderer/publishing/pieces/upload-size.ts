import type { Translate } from '../../../shared/messages/translate.ts';
import type { PublishEvent } from '../../../shared/records/publishing/publishing.ts';

export const mebibyte = 1024 * 1024;

export const formatUploadSize = (bytes: number): string =>
  bytes >= mebibyte ? `${(bytes / mebibyte).toFixed(1)}MB` : `${Math.max(1, Math.round(bytes / 1024))}KB`;

export type Upload = Pick<PublishEvent, 'files' | 'bytes' | 'sent'>;

/** From 0 to 1. */
export const sentShare = ({ bytes, sent = 0 }: Upload): number => (bytes ? Math.min(1, sent / bytes) : 0);

export const uploadInfoText = (t: Translate<'publish.uploadInfo'>, upload: Upload): string =>
  t('publish.uploadInfo', {
    files: upload.files,
    size: formatUploadSize(upload.bytes ?? 0),
    pct: Math.round(sentShare(upload) * 100),
  });
