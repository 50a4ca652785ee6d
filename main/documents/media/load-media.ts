import type { ChartRequest } from '../chart/chart-request.ts';
import { chartSize, renderChartSvg } from '../chart/render-chart-svg.ts';
import type { DocToolContext, HiddenPages } from '../doc-tool-context.ts';
import { svgToPng } from '../render/svg-to-png.ts';
import { loadImage, type MediaImage } from './load-image.ts';

export interface MediaContext extends Pick<DocToolContext, 'root' | 'attachments' | 'windows'> {
  /** What `chart:0`, `chart:1` … stand for. */
  charts?: ChartRequest[];
}

/** By their addresses, exactly as the document writes them. */
export type MediaMap = ReadonlyMap<string, MediaImage>;

export const isLocalAddress = (address: string): boolean => !/^(https?|data):/i.test(address);

/** `undefined`: the address is a path. */
export function chartAt(address: string, charts: ChartRequest[] = []): ChartRequest | undefined {
  const digits = /^chart:(\d+)$/.exec(address.trim())?.[1];
  if (digits === undefined) return undefined;
  const index = Number(digits);
  const chart = charts[index];
  if (!chart) throw new Error(`chart:${index} is referenced but charts[${index}] was not given`);
  return chart;
}

export async function chartPicture(windows: HiddenPages, chart: ChartRequest): Promise<MediaImage> {
  const data = await svgToPng(windows, renderChartSvg(chart), chartSize.width, chartSize.height);
  return { data, mime: 'image/png', ext: 'png', ...chartSize };
}

async function loadMedia(context: MediaContext, address: string): Promise<MediaImage> {
  const chart = chartAt(address, context.charts);
  return chart
    ? chartPicture(context.windows, chart)
    : loadImage(context.root, address, context.attachments());
}

/** Pictures on the web and in data addresses are left out. */
export async function resolveMedia(context: MediaContext, addresses: string[]): Promise<MediaMap> {
  const wanted = [...new Set(addresses)].filter(isLocalAddress);
  return new Map(
    await Promise.all(wanted.map(async (address) => [address, await loadMedia(context, address)] as const)),
  );
}
