import type { Translate } from '../../../shared/messages/translate.ts';
import type { PublishEvent } from '../../../shared/records/publishing/publishing.ts';
import { formatBytes } from '../../../shared/text/format-bytes.ts';

export type Upload = Pick<PublishEvent, 'files' | 'bytes' | 'sent'>;

/** From 0 to 1. */
export const sentShare = ({ bytes, sent = 0 }: Upload): number => (bytes ? Math.min(1, sent / bytes) : 0);

export const uploadInfoText = (t: Translate<'publish.uploadInfo'>, upload: Upload): string =>
  t('publish.uploadInfo', {
    files: upload.files,
    size: formatBytes(upload.bytes ?? 0),
    pct: Math.round(sentShare(upload) * 100),
  });
