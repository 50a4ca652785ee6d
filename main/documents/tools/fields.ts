import { z } from 'zod';
import { chartSchema } from '../chart/chart-request.ts';

export const outputPath = (ext: string, example: string) =>
  z
    .string()
    .describe(
      `项目内相对路径,以 .${ext} 结尾;默认放 docs/(只在本机、不会上线),网站上要让访客下载的放 public/。例:"${example}"`,
    );

export const charts = z.array(chartSchema).optional().describe('正文里用 chart:0、chart:1 … 引用的图表数据');

export const editOptions = {
  saveAs: z.string().optional().describe('另存的新路径(项目内相对路径)。默认「原名-修改版」放在原件旁边'),
  overwrite: z.boolean().optional().describe('覆盖原件。只有用户明确说改原文件本身时才用'),
};
