import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { decodeText } from '../../../common/formats/decode-text.ts';
import { runApart } from '../../../common/processes/run-apart.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import { messageOf } from '../../operations/errors.ts';
import type { AttachmentKind } from './attachment-kind.ts';
import type { DocumentText, readAttachment } from './document-reader.ts';
import { attachmentTextLimit, plainText } from './plain-text.ts';

export interface ExtractedText {
  text?: string;
  truncated?: boolean;
  pages?: number;
  error?: string;
}

/** The words of an attached file, for the model. Never fails: it tells the model what went wrong. */
export async function extractAttachmentText(
  file: string,
  kind: AttachmentKind,
  signal?: AbortSignal,
): Promise<ExtractedText> {
  try {
    const found = await readText(file, kind, signal);
    if (!found) return {};
    const { pages } = found;
    const text = plainText(found.text);
    if (kind === 'pdf' && !text) return { pages, error: 'PDF 里没有可提取的文字(可能是扫描件 / 图片型 PDF)' };
    return { text: cutText(text, attachmentTextLimit), truncated: text.length > attachmentTextLimit, pages };
  } catch (error) {
    return { error: `解析失败:${cutText(messageOf(error), 160)}` };
  }
}

async function readText(
  file: string,
  kind: AttachmentKind,
  signal?: AbortSignal,
): Promise<DocumentText | undefined> {
  if (kind === 'image' || kind === 'binary') return undefined;
  if (kind === 'text') return { text: decodeText(await readFile(file)) };
  const reader = join(import.meta.dirname, 'document-reader.ts');
  return runApart<typeof readAttachment>(reader, { kind, file }, signal);
}
