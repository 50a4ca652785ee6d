import { renderChartSvg } from '../chart/render-chart-svg.ts';
import { loadImage } from './load-image.ts';
import { chartAt, isLocalAddress, type MediaContext } from './load-media.ts';

type Sources = Omit<MediaContext, 'windows'>;

const imageSource = /<img\b(?:[^<>"']|"[^"]*"|'[^']*')*?\ssrc\s*=\s*(?:"([^"]+)"|'([^']+)')/gi;

/** Puts the project's pictures and the charts into the HTML itself, since a printed page can reach no file. */
export async function inlineHtmlImages(html: string, context: Sources): Promise<string> {
  const addresses = Array.from(html.matchAll(imageSource), ([, double, single]) => double ?? single ?? '');
  let inlined = html;
  for (const address of new Set(addresses.filter(isLocalAddress))) {
    const url = await dataUrlOf(address, context);
    inlined = inlined.replaceAll(`"${address}"`, `"${url}"`).replaceAll(`'${address}'`, `'${url}'`);
  }
  return inlined;
}

async function dataUrlOf(address: string, { root, attachments, charts }: Sources): Promise<string> {
  const chart = chartAt(address, charts);
  const { mime, data } = chart
    ? { mime: 'image/svg+xml', data: Buffer.from(renderChartSvg(chart)) }
    : await loadImage(root, address, attachments());
  return `data:${mime};base64,${data.toString('base64')}`;
}
