import type { MessageKey } from '../../../../shared/messages/translate.ts';
import type { IconImages } from '../../../../shared/records/project-files.ts';
import { iconMessages } from '../../../messages/icon/icon-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { UserError } from '../../../ui/errors/friendly-error.ts';
import { currentT } from '../../../ui/language/locale.ts';

const iconCanvasSize = 1024;
const smallestSide = 256;
/** Android's masks may cut away all but the middle. */
const adaptiveForegroundScale = 0.66;

function refuse(key: MessageKey<typeof iconMessages>): never {
  throw new UserError(currentT(iconMessages)(key));
}

/** The mean of the opaque ones among these RGBA pixels; white without any. */
export function cornerColor(corners: readonly ArrayLike<number>[]): string {
  const opaque = corners.filter((pixel) => (pixel[3] ?? 0) >= 250);
  if (opaque.length === 0) return '#ffffff';
  const mean = (channel: number) =>
    opaque.reduce((sum, pixel) => sum + (pixel[channel] ?? 0), 0) / opaque.length;
  return `#${[0, 1, 2].map((channel) => Math.round(mean(channel)).toString(16).padStart(2, '0')).join('')}`;
}

/** The picture's middle square, in the middle of a canvas. */
function drawSquare(picture: ImageBitmap, scale: number, ground?: string) {
  const canvas = new OffscreenCanvas(iconCanvasSize, iconCanvasSize);
  const context =
    canvas.getContext('2d', { willReadFrequently: true, alpha: !ground }) ?? refuse('icon.noCanvas');
  if (ground) {
    context.fillStyle = ground;
    context.fillRect(0, 0, iconCanvasSize, iconCanvasSize);
  }
  const side = Math.min(picture.width, picture.height);
  const size = iconCanvasSize * scale;
  const margin = (iconCanvasSize - size) / 2;
  const [left, top] = [(picture.width - side) / 2, (picture.height - side) / 2];
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, left, top, side, side, margin, margin, size, size);
  return context;
}

async function canvasToPng({ canvas }: OffscreenCanvasRenderingContext2D) {
  const png = await canvas.convertToBlob({ type: 'image/png' }).catch(() => refuse('icon.noExport'));
  return new Uint8Array(await png.arrayBuffer());
}

async function makeIconImages(file: Blob): Promise<IconImages> {
  const picture = await createImageBitmap(file).catch(() => refuse('icon.notImage'));
  try {
    if (Math.min(picture.width, picture.height) < smallestSide) refuse('icon.tooSmall');
    const bare = drawSquare(picture, 1);
    const edges = [2, iconCanvasSize - 3];
    const backgroundColor = cornerColor(
      edges.flatMap((x) => edges.map((y) => bare.getImageData(x, y, 1, 1).data)),
    );
    return {
      icon: await canvasToPng(drawSquare(picture, 1, backgroundColor)),
      foreground: await canvasToPng(drawSquare(picture, adaptiveForegroundScale)),
      backgroundColor,
    };
  } finally {
    picture.close();
  }
}

export const replaceIconWith = async (projectId: string, file: Blob) =>
  velmora.replaceAppIcon(projectId, await makeIconImages(file));
