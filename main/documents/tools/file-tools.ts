import { basename } from 'node:path';
import { tool } from 'ai';
import { z } from 'zod';
import { cutText } from '../../../shared/text/cut-text.ts';
import type { DocToolContext } from '../doc-tool-context.ts';
import { copyToUserFolder } from '../paths/copy-to-user-folder.ts';
import { resolveReadablePath } from '../paths/guards.ts';
import { extractText } from '../text/office-text.ts';

const longestText = 60_000;

export const readDocumentTool = (context: DocToolContext) =>
  tool({
    description:
      '读取项目里(或用户附件里)的 PDF / Word(.docx) / Excel(.xlsx) / PPT(.pptx) 的文字内容。改已有文档前先用它看清内容。纯文本文件用 read_file。',
    inputSchema: z.object({ path: z.string() }),
    async execute({ path }, { abortSignal }) {
      const { kind, text } = await extractText(await resolveReadablePath(context, path), abortSignal);
      if (text.length <= longestText) return `[${kind}]\n${text}`;
      return `[${kind},已截取前 ${longestText} 字]\n${cutText(text, longestText)}`;
    },
  });

export const saveToDesktopTool = (
  context: DocToolContext,
  folders: NonNullable<DocToolContext['userDirs']>,
) =>
  tool({
    description:
      '把项目里的文件复制一份到用户电脑的桌面(或下载文件夹)。用户说「放到桌面」「发到我电脑上」「存到下载」时用;原文件留在项目里不动,桌面上已有同名文件不会覆盖(自动加序号)。',
    inputSchema: z.object({
      path: z.string().describe('项目里的文件(相对路径)'),
      to: z.enum(['desktop', 'downloads']).optional().describe('默认桌面'),
    }),
    async execute({ path, to = 'desktop' }) {
      const copy = await copyToUserFolder(await resolveReadablePath(context, path), folders[to]);
      return `已复制到${to === 'desktop' ? '桌面' : '下载文件夹'}:${basename(copy)}。回复时直接告诉用户文件名和位置。`;
    },
  });
