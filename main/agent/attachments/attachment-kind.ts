import { holdsVariables } from '../../../common/files/names/variable-files.ts';
import { isImageType } from '../../../shared/attachments.ts';

export type AttachmentKind = 'image' | 'pdf' | 'docx' | 'pptx' | 'sheet' | 'text' | 'binary';

const textExtensions = new Set(
  'txt md markdown csv tsv json jsonl yaml yml xml html htm css js mjs cjs ts tsx jsx py java kt go rs rb php sql sh env ini toml log svg'.split(
    ' ',
  ),
);

/** The whole name when it has no dot; `env` also for `.env.local` and its like. */
export const extensionOf = (name: string): string =>
  holdsVariables(name) ? 'env' : name.slice(name.lastIndexOf('.') + 1).toLowerCase();

export function attachmentKind(name: string, mediaType: string): AttachmentKind {
  const extension = extensionOf(name);
  if (isImageType(mediaType)) return 'image';
  if (extension === 'pdf' || mediaType === 'application/pdf') return 'pdf';
  if (extension === 'docx' || extension === 'pptx') return extension;
  if (['xlsx', 'xls', 'xlsm'].includes(extension)) return 'sheet';
  return textExtensions.has(extension) || /^text\/|json|xml|javascript/.test(mediaType) ? 'text' : 'binary';
}
