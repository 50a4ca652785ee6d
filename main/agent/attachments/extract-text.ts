import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { checkZip } from '../../../common/archives/zip.ts';
import { decodeText } from '../../../common/formats/decode-text.ts';
import { runApart } from '../../../common/processes/run-apart.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import { packageLimits } from '../../documents/package/read-package.ts';
import { messageOf } from '../../operations/errors.ts';
import type { AttachmentKind } from './attachment-kind.ts';
import type { DocumentText, readAttachment } from './document-reader.ts';
import { attachmentTextLimit, plainText } from './plain-text.ts';

export interface ExtractOptions {
  /** Without it, presentations are kept but not read. */
  slideText?(file: string, signal?: AbortSignal): Promise<string>;
  signal?: AbortSignal;
}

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
  options: ExtractOptions = {},
): Promise<ExtractedText> {
  try {
    const found = await readText(file, kind, options);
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
  { slideText, signal }: ExtractOptions,
): Promise<DocumentText | undefined> {
  if (kind === 'image' || kind === 'binary') return undefined;
  const bytes = await readFile(file);
  if (kind === 'text') return { text: decodeText(bytes) };
  if (bytes.toString('latin1', 0, 2) === 'PK') await checkZip(file, packageLimits);
  if (kind === 'pptx') return slideText && { text: await slideText(file, signal) };
  return runApart<typeof readAttachment>(
    join(import.meta.dirname, 'document-reader.ts'),
    { kind, file },
    signal,
  );
}
