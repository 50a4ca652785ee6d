import { parse } from 'node:path';
import { tool } from 'ai';
import { z } from 'zod';
import type { DocToolContext } from '../doc-tool-context.ts';
import { inlineHtmlImages } from '../media/inline-html-images.ts';
import { writeDocOutput } from '../paths/write-doc-output.ts';
import { renderPdf } from '../render/render-pdf.ts';
import { charts, outputPath } from './fields.ts';

export const pdfCreateTool = (context: DocToolContext) =>
  tool({
    description:
      '生成 PDF:你写排版用的 HTML(标题、段落、表格,可带 <style>,不能有脚本),默认 A4、中英文字体、表格边框。图片 <img src="项目里的图片.png">;图表把数据放 charts[],正文写 <img src="chart:0" style="width:100%">。用户要 PDF、或要发出去 / 打印的正式报告时用。',
    inputSchema: z.object({
      path: outputPath('pdf', 'docs/周报.pdf'),
      html: z.string().describe('正文 HTML(或完整 HTML 文档)'),
      title: z.string().optional(),
      landscape: z.boolean().optional().describe('横向页面,宽表格用'),
      charts,
    }),
    async execute({ path, html, title, landscape, charts }, { abortSignal }) {
      const inlined = await inlineHtmlImages(html, { ...context, charts });
      const bytes = await renderPdf(context.windows, inlined, {
        title: title || parse(path).name,
        landscape,
      });
      abortSignal?.throwIfAborted();
      return writeDocOutput(context, path, 'pdf', bytes);
    },
  });
